import { Circle, type LucideIcon, MapPin, MapPinCheck, MapPinX } from 'lucide-react';
import type { KeyboardEvent, MouseEvent, Ref } from 'react';
import { asOneClick } from '../clicks/double-clicks';
import { Dot, STATUS_DOT_CLASS } from '../dot';
import { Tooltip } from '../hover-details/tooltip';
import type { DeviceCircleItem } from './circle-items';
import { DEVICE_ICONS } from './device-icons';
import type { FanState } from './fan-out';
import type { orbLook } from './orb-look';

interface OrbProps {
  ref?: Ref<HTMLElement>;
  item: DeviceCircleItem;
  look: ReturnType<typeof orbLook>;
  /** The z-index. Each orb lies over the next one. */
  order: number;
  /** The row's phase, for an orb that the badge can hide. */
  hiddenPhase?: FanState['phase'];
  isEmphasized?: boolean;
  isBusy?: boolean;
  /** Whether orbs or the badge are moving. */
  isMoving: boolean;
  bgClassName: string;
  connectionUnknown: boolean;
  onActivate?(): void;
  onHover(): void;
}

export function Orb({
  ref,
  item,
  look,
  order,
  hiddenPhase,
  isEmphasized = false,
  isBusy = false,
  isMoving,
  bgClassName,
  connectionUnknown,
  onActivate,
  onHover,
}: OrbProps) {
  const { kind, title, status, toolless = false } = item;
  const act = toolless || isBusy ? undefined : onActivate;
  const tooltip = orbTooltip({
    title,
    status,
    busy: isBusy,
    clickable: act !== undefined,
    toollessWithHandler: toolless && onActivate !== undefined,
    connectionUnknown,
  });
  const isFolded = hiddenPhase === 'folded' || hiddenPhase === 'collapsing';
  const reacts = act !== undefined && (!hiddenPhase || hiddenPhase === 'open');
  const Icon = DEVICE_ICONS[kind];
  return (
    <Tooltip {...tooltip} disabled={isMoving} openOnEnable followAnchor>
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles take a name */}
      <span
        ref={ref}
        role={act ? 'button' : 'img'}
        aria-label={tooltip.message}
        aria-hidden={isFolded}
        tabIndex={isFolded ? -1 : act || hiddenPhase ? 0 : undefined}
        style={{ ...look.orb, zIndex: order }}
        onClick={act && asOneClick((event) => activateOrbClick(event, act))}
        onKeyDown={act && ((event) => activateOrbKey(event, act))}
        onPointerEnter={reacts ? onHover : undefined}
        className={`group relative inline-flex size-7 shrink-0 rounded-full focus-visible:z-60! motion-reduce:transition-none! ${isFolded ? 'pointer-events-none' : ''} ${reacts ? 'hover:z-60!' : ''}`}
      >
        <span
          data-tooltip-anchor=""
          className={`border-line relative flex size-full items-center justify-center rounded-full border transition-[translate] duration-150 ease-out ${bgClassName} ${isEmphasized && act ? HOVERED : 'text-muted'} ${reacts ? `group-hover:-translate-y-1 ${HOVERED_IN_GROUP}` : ''}`}
        >
          <Icon size={14} strokeWidth={2} className={isBusy ? 'pulse' : ''} />
          {status && (
            <span
              style={look.dot}
              className={`absolute -right-px -bottom-px flex items-center justify-center rounded-full p-[1.5px] ${bgClassName}`}
            >
              {connectionUnknown ? (
                <Circle size={7} strokeWidth={3} className="text-faint" />
              ) : (
                <Dot size="small" className={STATUS_DOT_CLASS[status]} />
              )}
            </span>
          )}
        </span>
      </span>
    </Tooltip>
  );
}

/** Tints are gradients over the surface colour, so that nothing beneath an orb shows through. */
const HOVERED = 'text-highlight bg-linear-to-r from-surface-active to-surface-active';
const HOVERED_IN_GROUP =
  'group-hover:text-highlight group-hover:bg-linear-to-r group-hover:from-surface-active group-hover:to-surface-active';

function activateOrbClick(event: MouseEvent<HTMLElement>, activate: () => void) {
  if (event.detail > 0) event.currentTarget.blur(); // so that a click leaves no focus ring
  activate();
}

export function activateOrbKey(event: KeyboardEvent, activate: () => void) {
  if ((event.key !== 'Enter' && event.key !== ' ') || event.repeat) return;
  event.preventDefault();
  activate();
}

interface OrbSituation extends Pick<DeviceCircleItem, 'title' | 'status'> {
  busy: boolean;
  clickable: boolean;
  toollessWithHandler: boolean;
  connectionUnknown: boolean;
}

function orbTooltip(orb: OrbSituation): { message: string; icon?: LucideIcon } {
  const { title, status } = orb;
  if (orb.busy) return { message: `Running on ${title}`, icon: MapPinCheck };
  if (orb.clickable) return { message: `Continue on ${title}`, icon: MapPin };
  if (orb.toollessWithHandler) return { message: `Tools unavailable on ${title}`, icon: MapPinX };
  if (orb.connectionUnknown) return { message: `${title} · status unavailable` };
  return { message: status ? `${title} · ${status}` : title };
}
