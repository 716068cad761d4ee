/*
 * Draws the marker that markerForCall describes, and makes it clickable only when the call's
 * result metadata carries an automation id.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { useVornStoreWhile } from '../../store/session/session-scope';
import { markerForCall } from '../action-markers';
import { useToolScope } from '../tool-scope';
import { OpenInPanelRow } from './open-in-panel-row';

/** A call that changes what happens later. A click opens the automation that it has set up. */
export function ActionMarkerRow({ tc }: { tc: ToolCallInfo }) {
  const { openInPanel } = useToolScope();
  const { icon, label, value } = markerForCall(tc);
  const automationId = tc.resultMetadata?.type === 'schedule_job' ? tc.resultMetadata.automationId : null;
  // The automation may be absent from the store, so the row must work without it.
  const known = useVornStoreWhile(automationId !== null, (state) =>
    state.automations.find(({ id }) => id === automationId),
  );
  // An empty title gives way to the marker's value; the panel falls back to 'Automation' if that
  // is nullish too.
  const title = known?.title || value;
  return (
    <OpenInPanelRow
      tc={tc}
      icon={icon}
      label={label}
      pill={value}
      {...(automationId !== null && {
        ariaLabel: `Open automation ${title ?? ''}`.trim(),
        onOpen: () => openInPanel({ kind: 'automation', automationId }, title ?? 'Automation'),
      })}
    />
  );
}
