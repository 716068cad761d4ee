import { vornStore } from '../../store/session/running-session';
import { useVornStore } from '../../store/session/session-scope';
import { SectionHeader, SettingsBlock, SettingsRow, SwitchRow } from '../rows';

export function FeatureFlagsContent() {
  const flags = useVornStore((state) => state.featureFlags);
  const labels = useVornStore((state) => state.featureFlagLabels);
  const labelled = Object.keys(labels);
  const rows = (labelled.length > 0 ? labelled : Object.keys(flags))
    .map((name) => ({ name, label: labels[name] || name }))
    .sort((one, other) => one.label.localeCompare(other.label));
  return (
    <>
      <SectionHeader title="Flags" isFirst />
      <SettingsBlock>
        {rows.length === 0 && <SettingsRow label="No flags">—</SettingsRow>}
        {rows.map(({ name, label }) => (
          <SwitchRow
            key={name}
            label={label}
            value={flags[name] ?? false}
            onChange={(isOn) => void vornStore().getState().setFeatureFlagOverride(name, isOn)}
          />
        ))}
      </SettingsBlock>
    </>
  );
}
