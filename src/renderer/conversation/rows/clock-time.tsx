import { Tooltip } from '../../components/ui/hover-details/tooltip';

let formats: Record<'clock' | 'full', Intl.DateTimeFormat> | undefined;

/** Shows hours and minutes. The tooltip has the date and the seconds. */
export function ClockTime({ at }: { at: Date }) {
  formats ??= {
    clock: new Intl.DateTimeFormat(undefined, { hour: '2-digit', minute: '2-digit' }),
    full: new Intl.DateTimeFormat(undefined, { dateStyle: 'medium', timeStyle: 'medium' }),
  };
  return (
    <Tooltip message={formats.full.format(at)} placement="right">
      <time dateTime={at.toISOString()}>{formats.clock.format(at)}</time>
    </Tooltip>
  );
}
