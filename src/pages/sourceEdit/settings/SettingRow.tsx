/*
 * Draws one engine property as a labelled row and picks its control from a table by property type.
 * The value comes from the store's settings under the property's name, and a change goes back
 * through updateForm as a patch with that one key. The store shows the patch and sends it on, so
 * the controls keep no copy of the value; timing fields alone hold back what is typed until it is
 * committed.
 */
import { Button, Checkbox, NumberInput, TextInput } from "@mantine/core";
import { observer } from "mobx-react-lite";
import type { ReactNode } from "react";

import { IMAGE_ACCEPT, isImageFile, isMediaFile, MEDIA_ACCEPT } from "#common/media.ts";
import { isCameraType, isSource, type SourceTypeThat } from "#common/sourceKinds.ts";
import { PropertyType, SourceType } from "#common/sources.ts";
import { isSameString, textOf } from "#common/text.ts";
import { logged } from "#pages/sourceEdit/logged.ts";
import { ListSetting } from "#pages/sourceEdit/settings/ListSetting.tsx";
import { isTiming, TimingSetting } from "#pages/sourceEdit/settings/TimingSetting.tsx";
import { type SourceEditStore, useSourceEdit } from "#pages/sourceEdit/sourceEditStore.ts";
import type { Property } from "#platform/media/client/property.ts";
import { choicesOf } from "#platform/media/client/propertyChoices.ts";
import { rendererLogger } from "#renderer/base/rendererLogger.ts";
import { sendUsage } from "#renderer/base/sendUsage.ts";
import { FileField } from "#renderer/ui/FileField.tsx";
import { FormRow } from "#renderer/ui/FormRow.tsx";
import { toast } from "#renderer/ui/toast.tsx";

import css from "#pages/sourceEdit/settings/settings.module.css";

/** One setting of the source, as the engine describes it. A change goes out at once. */
export const SettingRow = observer(function SettingRow({ property }: { property: Property }) {
  const store = useSourceEdit();
  const { name, desc, property_type } = property;
  // A type without an entry leaves its row with the label and no control.
  const control = controls[property_type];
  return (
    <FormRow label={desc}>
      {control?.({
        property,
        store,
        value: store.settings[name],
        // One key per patch: the store lays it over the other settings, so a row cannot overwrite
        // its neighbours with old values.
        change: (value) => store.updateForm({ [name]: value }),
      })}
    </FormRow>
  );
});

/**
 * What SettingRow hands to each control. Calling change both shows and sends the value, so a
 * control must do its checks before it.
 */
interface Setting {
  property: Property;
  store: SourceEditStore;
  value: unknown;
  change(value: unknown): void;
}

/** What a button does is known by its name only. */
const PropertyButtonLabel: Readonly<Record<string, string>> = {
  video_config: "画质调节",
  activate: "激活",
};

/**
 * SettingRow calls these as plain functions, not as components. They must not use hooks
 * themselves; a control that needs state has to be an element of its own, as TimingSetting is.
 */
const controls: Partial<Record<PropertyType, (setting: Setting) => ReactNode>> = {
  [PropertyType.BOOL]: ({ property: { name, desc }, value, change }) => (
    <Checkbox
      aria-label={desc}
      checked={isSameString(value, true)}
      onChange={({ currentTarget: { checked } }) => {
        if (name === "loop") sendUsage("SLIDE_LOOP_CHANGE", { isLoop: checked ? 0 : 1 });
        change(checked);
      }}
      {...logged("useCommonProps__line_156", "line_156")}
    />
  ),
  // Each keystroke goes out as a change. The property's own value serves only as the placeholder
  // while the setting is empty.
  [PropertyType.TEXT]: ({ property, value, change }) => (
    <TextInput
      className={css.wide}
      aria-label={property.desc}
      placeholder={textOf(property.value)}
      value={textOf(value)}
      onChange={(event) => change(event.currentTarget.value)}
      {...logged("useCommonProps__line_177", "line_177")}
    />
  ),
  // slide_time and transition_speed wait for blur or Enter, because a half-typed number would
  // otherwise go out: 5 on the way to 5000. Other numbers go out as they are typed.
  [PropertyType.INT]: ({ property, value, change }) =>
    isTiming(property.name) ? (
      <TimingSetting property={property} value={Number(value)} onChange={change} />
    ) : (
      <NumberInput
        aria-label={property.desc}
        {...(property.min_value !== undefined && { min: property.min_value })}
        {...(property.max_value !== undefined && { max: property.max_value })}
        step={property.step_value ?? 1}
        value={Number(value)}
        onChange={(typed) => {
          // The field reports a string while it is empty or unfinished. That is dropped, so
          // clearing the field sends nothing.
          if (typeof typed === "number") change(typed);
        }}
        {...logged("useCommonProps__line_191", "line_191")}
      />
    ),
  [PropertyType.PATH]: (setting) => <PathSetting {...setting} />,
  [PropertyType.LIST]: ({ property, store, value, change }) => (
    <ListSetting
      property={property}
      choices={choicesOf(property, isCameraType(store.page.sourceType))}
      value={value}
      onChange={(chosen) => {
        // Usage is reported for this one list: 0 for mode_manual, 1 for any other mode.
        if (property.name === "slide_mode")
          sendUsage("SLIDE_MODE_CHANGE", { slideMode: chosen === "mode_manual" ? 0 : 1 });
        change(chosen);
      }}
    />
  ),
  // A button has no value to change; its name goes to the workbench as the command.
  [PropertyType.BUTTON]: ({ property: { name }, store }) => (
    <Button
      className="source-edit-btn"
      onClick={() => store.onPropertyButtonClick(name)}
      {...logged("useCommonProps__source-edit-btn")}
    >
      {PropertyButtonLabel[name]}
    </Button>
  ),
};

/** Which files a source takes that shows one. */
const FILES: Readonly<
  Record<SourceTypeThat<"file">, { accept: string; kind: string; fits(name: string): boolean }>
> = {
  [SourceType.IMAGE]: { accept: IMAGE_ACCEPT, kind: "image/", fits: isImageFile },
  [SourceType.MEDIA]: { accept: MEDIA_ACCEPT, kind: "video/", fits: isMediaFile },
};

function PathSetting({ property: { name, desc }, store, value, change }: Setting) {
  const { sourceType } = store.page;
  // Stays undefined for a source that does not show a single file. The chooser then offers
  // everything and the check below is skipped.
  const files = isSource(sourceType, "file") ? FILES[sourceType] : undefined;
  return (
    <div className="grow">
      <FileField
        value={textOf(value)}
        placeholder={desc}
        accept={files?.accept ?? "*"}
        editable
        inputProps={{
          id: `input-file-${name}`,
          ...logged("useCommonProps__line_258", "line_258"),
        }}
        chooserProps={{
          id: `hidden-input-file-${name}`,
          ...logged("useCommonProps__line_267", "line_267"),
        }}
        buttonProps={logged("useCommonProps__liuLan", "liuLan", "浏览")}
        onChange={(path, file) => {
          // Refused only if both the MIME type and the name fail. A file whose type is empty is
          // thus judged by its name, and a path that comes without a file is not checked at all.
          if (file && files && !file.type.includes(files.kind) && !files.fits(file.name)) {
            toast.warning("请选择正确的文件类型");
            return;
          }
          rendererLogger.info("onFormItemChange", path);
          change(path);
        }}
      />
    </div>
  );
}
