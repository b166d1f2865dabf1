import { filterProperties } from "#platform/media/client/filterProperties.ts";
import { NativeFilter } from "#platform/media/client/nativeFilter.ts";
import { type Connection, settingsIn } from "#platform/media/client/nativeObject.ts";
import { defaultsOf } from "#platform/media/client/property.ts";
import { itemOf, sceneOf, type Settings, type Uuid } from "#platform/media/programme/programme.ts";

/** Of each filter by its kind. */
type FilterSettings = Readonly<Record<string, Settings>>;

/**
 * How a source looks, for the service's assistant. It comes from outside: it turns what is there up, down,
 * on and off, and names neither a file nor an address.
 */
export function assistantOperations(connection: Connection) {
  const { mirror } = connection;

  function filtersOf(scene: Uuid, source: Uuid) {
    const { programme } = mirror.state;
    if (!itemOf(sceneOf(programme, scene), source)) return undefined;
    return (programme.sources[source]?.filters ?? []).flatMap((uuid) => {
      const filter = programme.filters[uuid];
      return filter ? [filter] : [];
    });
  }

  return {
    AiCopilotGetSettings(scene: Uuid, source: Uuid) {
      const filters = filtersOf(scene, source);
      const settings: FilterSettings = Object.fromEntries(
        (filters ?? []).map(({ type, settings: changed }) => [
          type,
          turnable({ ...defaultsOf(filterProperties(type)), ...changed }),
        ]),
      );
      return { ret: filters !== undefined, settings };
    },
    /** JSON text of `FilterSettings`. */
    AiCopilotSetSettings(scene: Uuid, source: Uuid, json: string) {
      const wanted = settingsIn(json);
      const filters = (filtersOf(scene, source) ?? []).filter(({ type }) =>
        Object.hasOwn(wanted, type),
      );
      for (const { uuid, type } of filters)
        new NativeFilter(connection, uuid).change(turnable((wanted[type] ?? {}) as Settings));
      return { ret: filters.length > 0 };
    },
  };
}

const turnable = (settings: Settings): Settings =>
  Object.fromEntries(
    Object.entries(settings).filter(
      ([, value]) => typeof value === "boolean" || typeof value === "number",
    ),
  );
