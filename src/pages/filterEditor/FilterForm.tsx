import { Button, Switch } from "@mantine/core";
import { observer } from "mobx-react-lite";
import type { ReactNode } from "react";

import { CLUT_FILTER, IMAGE_PATH_PROPERTY } from "#common/filters.ts";
import { CLUT_STYLE_PRESETS } from "#common/looks.ts";
import { ComboType, PropertyType } from "#common/sources.ts";
import { StoreKey } from "#common/storeKey.ts";
import { isSameString, textOf } from "#common/text.ts";
import {
  labelOf,
  shownName,
  shownProperties,
  stepOf,
  switchesOf,
} from "#pages/filterEditor/filterRules.ts";
import type { FilterStore } from "#pages/filterEditor/filterStore.ts";
import type { Property } from "#platform/media/client/property.ts";
import { configLocalStore, featureSwitchStore, localStore } from "#renderer/base/stores.ts";
import { ChoiceField } from "#renderer/ui/ChoiceField.tsx";
import { clickLog } from "#renderer/ui/clickLog.ts";
import { ColorPopover } from "#renderer/ui/ColorPopover.tsx";
import { intToRgb, rgbToInt } from "#renderer/ui/colorValues.ts";
import { FileField } from "#renderer/ui/FileField.tsx";
import { FormRow, FormRows } from "#renderer/ui/FormRow.tsx";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

import css from "#pages/filterEditor/FilterEditor.module.css";

const logged = clickLog("filter-edit");
const showsAll = localStore.isOn(StoreKey.DO_NOT_HIDE_FILTER_PROPERTY);
const switches = switchesOf(configLocalStore.get(StoreKey.CONFIG_LOCAL_CAMERA_PYXO));
/** Skin and shape of a face go on and off together. */
const linked = ["isOpenSkinBeauty", "isOpenFaceShape"];

/** The settings of one filter; each change is seen in the picture at once. */
export const FilterForm = observer(function FilterForm(props: {
  store: FilterStore;
  filter: FilterRecord;
}) {
  const { store, filter } = props;
  const { isCamera, offered } = store;
  const kind = Object.values(offered)
    .flat()
    .find(({ type }) => type === filter.type);
  return (
    <section className={css.form} id="settingForm">
      <h2>
        {shownName(filter.name)}
        {kind && kind.name !== filter.name && <span className="label">{shownName(kind.name)}</span>}
      </h2>
      <FormRows labelWidth={112}>
        {shownProperties(filter, { isCamera, showsAll, switches }).map((property) =>
          isCamera && filter.type === CLUT_FILTER && property.name === "clut_id" ? (
            <Styles
              key={property.name}
              // a table of colours from a file goes before them
              chosen={filter.setting[IMAGE_PATH_PROPERTY] ? undefined : filter.setting["clut_id"]}
              onChoose={(clut_id) => store.set({ clut_id, [IMAGE_PATH_PROPERTY]: "" })}
            />
          ) : (
            <FormRow key={property.name} label={labelOf(property)}>
              {controls[property.property_type]?.({
                property,
                store,
                value: filter.setting[property.name],
              })}
            </FormRow>
          ),
        )}
      </FormRows>
    </section>
  );
});

interface Control {
  property: Property;
  store: FilterStore;
  value: unknown;
}

const slider = ({ property, store, value }: Control) => {
  const { name, min_value: min = 0, max_value: max = 0 } = property;
  return (
    <div className="grow" {...logged("line_529", "line_529")}>
      <SliderField
        value={Math.round(100 * Number(value ?? 0)) / 100}
        min={min}
        max={max}
        step={stepOf(property)}
        onChange={(next) => store.set({ [name]: next })}
      />
    </div>
  );
};

const controls: Partial<Record<PropertyType, (control: Control) => ReactNode>> = {
  [PropertyType.BOOL]: ({ property: { name, desc }, store, value }) => (
    <Switch
      aria-label={desc}
      checked={isSameString(value, true)}
      onChange={({ currentTarget: { checked } }) => {
        const isLinked =
          linked.includes(name) && featureSwitchStore.isOn("unableMyFilterSpliteControl");
        store.set(Object.fromEntries((isLinked ? linked : [name]).map((each) => [each, checked])));
      }}
      {...logged("line_500", "line_500")}
    />
  ),
  [PropertyType.INT]: slider,
  [PropertyType.FLOAT]: slider,
  [PropertyType.PATH]: ({ property: { name, desc }, store, value }) => (
    <div className="grow">
      <FileField
        editable
        value={textOf(value)}
        placeholder={desc}
        inputProps={logged("line_563", "line_563")}
        chooserProps={logged("line_574", "line_574")}
        buttonProps={logged("liuLan", "liuLan", "浏览")}
        onChange={(path) => store.set({ [name]: path })}
      />
    </div>
  ),
  [PropertyType.COLOR]: ({ property: { name, desc }, store, value }) => {
    const [r, g, b] = intToRgb(Number(value ?? 0));
    return (
      <ColorPopover
        color={{ r, g, b, a: 1 }}
        onPick={({ rgba }) => store.set({ [name]: rgbToInt([rgba.r, rgba.g, rgba.b]) })}
      >
        <button
          type="button"
          className={css.colour}
          style={{ background: `rgb(${r} ${g} ${b})` }}
          aria-label={desc}
        />
      </ColorPopover>
    );
  },
  [PropertyType.LIST]: ({ property, store, value }) => {
    const takesOwn = property.combo_type === ComboType.OBS_COMBO_TYPE_EDITABLE;
    return (
      <ChoiceField
        label={property.desc}
        width={takesOwn ? 200 : 120}
        choices={(property.combo_list ?? []).filter(({ enable }) => enable)}
        value={value}
        takesOwn={takesOwn}
        inputProps={logged("line_640", "line_640")}
        ownProps={{ button: logged("queDing", "queDing", "确定") }}
        onChange={(chosen) => store.set({ [property.name]: chosen })}
      />
    );
  },
  [PropertyType.BUTTON]: ({ property: { name }, store }) => (
    <Button onClick={() => store.press(name)} {...logged("line_689", "line_689")}>
      {name}
    </Button>
  ),
};

function Styles({ chosen, onChoose }: { chosen: unknown; onChoose(index: number): void }) {
  return (
    <div className={css.styles} role="radiogroup" aria-label="风格">
      {CLUT_STYLE_PRESETS.map(({ index, label, img }) => (
        <button
          key={index}
          type="button"
          role="radio"
          aria-checked={isSameString(chosen, index)}
          onClick={() => onChoose(index)}
          {...logged("app__ovlive-filter-type-selector")}
        >
          <i style={{ backgroundImage: `url("${img}")` }} />
          {label}
        </button>
      ))}
    </div>
  );
}
