import { rangeOf, rounded, strengthOf } from "#pages/sourceEdit/camera/looks/filterValues.ts";
import type { Property } from "#platform/media/client/property.ts";
import { SliderField } from "#renderer/ui/SliderField.tsx";
import type { FilterRecord } from "#windows/messages/filters.ts";

/** How strongly one thing of a filter counts. The picture answers while the slider moves. */
export function Strength(props: {
  label: string;
  filter: FilterRecord;
  property: Property | undefined;
  onChange(value: number): void;
}) {
  const { label, filter, property, onChange } = props;
  return (
    <SliderField
      label={label}
      value={strengthOf(filter, property?.name ?? "")}
      {...rangeOf(property)}
      disabled={!property}
      onChange={(value) => onChange(rounded(value))}
    />
  );
}
