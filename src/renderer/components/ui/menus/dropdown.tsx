import { autoUpdate, flip, offset, type Placement, shift, size, useFloating } from '@floating-ui/react';
import { ChevronDown } from 'lucide-react';
import {
  type ReactNode,
  type RefCallback,
  type RefObject,
  useCallback,
  useId,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { FloatingLayer } from '../floating-layer';
import { HoverStateContext, useHoverGroupState } from '../hover-details/hover-group';
import { MenuCloseContextProvider } from './menu-close';
import { MenuOverlay } from './menu-overlay';
import { MENU_SURFACE, MenuButton } from './menu-rows';
import { useEscapeClose } from './use-dismissable';

const placementMap = {
  below: { left: 'bottom-start', center: 'bottom', right: 'bottom-end' },
  above: { left: 'top-start', center: 'top', right: 'top-end' },
} satisfies Record<string, Record<string, Placement>>;

const triggerStyles = {
  default: 'min-w-30 rounded-large border border-line px-2.5 hover:bg-surface-hover',
  chip: 'rounded-full border border-line bg-surface-card px-2.5 hover:bg-surface-hover',
  ghost: 'rounded-full px-2.5 hover:bg-surface-hover aria-expanded:bg-surface-hover',
  minimal: 'rounded-small px-1.5 hover:bg-surface-hover',
  icon: 'rounded-full px-1.5 hover:bg-surface-hover',
};

interface TriggerProps {
  /** Must be set on the trigger's element. */
  ref: RefCallback<HTMLElement>;
  open: boolean;
  toggle(): void;
  close(): void;
}

export interface DropdownProps<Value> {
  trigger?(props: TriggerProps): ReactNode;
  options?: readonly Value[];
  selected?: Value;
  label?(value: Value): ReactNode;
  onSelect?(value: Value): void;
  triggerLabel?: string;
  /** Names what is chosen here, since the default trigger shows only the choice. A custom trigger has its own name. */
  'aria-label'?: string;
  variant?: keyof typeof triggerStyles;
  /** The panel's width as a multiple of the trigger's. */
  widthScale?: number;
  /** In pixels; "auto" lets the panel hug its content. */
  menuWidth?: number | 'auto';
  align?: 'left' | 'center' | 'right';
  placement?: 'below' | 'above';
  leadingIcon?: ReactNode;
  minWidth?: number;
  maxWidth?: number;
  triggerClassName?: string;
  chevron?: 'always' | 'hover' | 'none';
  /** Replaces the chevron. */
  trailing?: ReactNode;
  menuClassName?: string;
  /** Shown instead of options; rows in it close the menu through `useMenuClose`. */
  children?: ReactNode;
  /** Called at every request to open or close, even if nothing changes. */
  onOpenChange?(open: boolean): void;
}

/** A trigger with a menu. The menu offers `options` to choose from, or any other rows as `children`. */
export function Dropdown<Value>(props: DropdownProps<Value>) {
  const { trigger, onOpenChange } = props;
  const [open, setOpen] = useState(false);
  const latest = useRef(open); // so that an outdated `toggle` still works
  const anchor = useRef<HTMLElement>(null);
  const ref = useCallback((element: HTMLElement | null) => {
    anchor.current = element;
  }, []);
  const request = (next: boolean) => {
    latest.current = next;
    setOpen(next);
    onOpenChange?.(next);
  };
  const triggerProps = { ref, open, toggle: () => request(!latest.current), close: () => request(false) };
  return (
    <>
      {trigger ? trigger(triggerProps) : <DefaultTrigger {...props} {...triggerProps} />}
      {open && <Panel {...props} anchor={anchor} close={triggerProps.close} />}
    </>
  );
}

function DefaultTrigger<Value>({
  ref,
  open,
  toggle,
  selected,
  label,
  triggerLabel,
  'aria-label': name,
  variant = 'default',
  leadingIcon,
  minWidth,
  maxWidth,
  triggerClassName = '',
  chevron = 'always',
  trailing,
}: DropdownProps<Value> & TriggerProps) {
  const id = useId();
  const choiceId = useId();
  const height = /(^|\s)(h|size)-/.test(triggerClassName) ? '' : 'h-button';
  const iconColour = variant === 'chip' ? 'text-primary group-hover:text-highlight' : 'text-highlight';
  return (
    <button
      ref={ref}
      type="button"
      id={id}
      aria-label={name}
      aria-labelledby={name && `${id} ${choiceId}`}
      aria-expanded={open}
      onClick={toggle}
      style={{ minWidth, maxWidth }}
      className={`group text-normal text-primary duration-hover hover:text-highlight inline-flex items-center gap-2 transition-colors ${height} ${triggerStyles[variant]} ${triggerClassName}`}
    >
      {leadingIcon && <span className={`shrink-0 ${iconColour}`}>{leadingIcon}</span>}
      <span id={choiceId} className="min-w-0 flex-1 truncate text-left">
        {label && selected !== undefined ? label(selected) : triggerLabel}
      </span>
      {trailing ??
        (chevron !== 'none' && (
          <ChevronDown
            size={12}
            className={`text-dim shrink-0 ${chevron === 'hover' ? 'opacity-0 group-hover:opacity-100 group-aria-expanded:opacity-100' : ''}`}
          />
        ))}
    </button>
  );
}

interface PanelProps<Value> extends DropdownProps<Value> {
  anchor: RefObject<HTMLElement | null>;
  close(): void;
}

function Panel<Value>({
  anchor,
  close,
  options = [],
  selected,
  label,
  onSelect,
  widthScale = 1,
  menuWidth,
  align = 'right',
  placement = 'below',
  menuClassName = '',
  children,
}: PanelProps<Value>) {
  const panel = useRef<HTMLDivElement>(null);
  useEscapeClose([anchor, panel], close);
  const { refs, floatingStyles } = useFloating({
    strategy: 'fixed',
    placement: placementMap[placement][align],
    middleware: [
      offset(4),
      flip({ padding: 14, crossAxis: false, flipAlignment: false }),
      size({
        padding: 14,
        apply({ availableWidth, availableHeight, rects, elements }) {
          const width = menuWidth ?? Math.max(rects.reference.width * widthScale, 120);
          Object.assign(elements.floating.style, {
            width: width === 'auto' ? '' : `${width}px`,
            maxWidth: width === 'auto' ? `${Math.max(0, availableWidth)}px` : '',
            maxHeight: `${Math.max(0, availableHeight)}px`,
          });
        },
      }),
      shift({ padding: 8 }),
    ],
    whileElementsMounted: autoUpdate,
  });
  useLayoutEffect(() => {
    refs.setReference(anchor.current);
    refs.setFloating(panel.current);
  }, [refs, anchor]);

  /** While the menu scrolls, rows that pass under a resting pointer are not hovered. */
  const [isScrolling, setIsScrolling] = useState(false);
  const { hoverState, ...hoverArea } = useHoverGroupState();
  return (
    <>
      <MenuOverlay close={close} />
      <FloatingLayer
        ref={panel}
        focusBorrower={panel}
        role="region"
        aria-label="Menu"
        style={floatingStyles}
        {...hoverArea}
        className={`z-popover flex flex-col ${MENU_SURFACE} ${menuClassName}`}
      >
        <div
          onScroll={() => setIsScrolling(true)}
          onScrollEnd={() => setIsScrolling(false)}
          className="scroll-mask-y min-h-0 overflow-y-auto"
        >
          <div className={`flex flex-col ${isScrolling ? 'pointer-events-none' : ''}`}>
            <MenuCloseContextProvider value={close}>
              <HoverStateContext value={hoverState}>
                {children ??
                  options.map((option) => (
                    <MenuButton
                      key={String(option)}
                      label={label ? label(option) : String(option)}
                      isSelected={option === selected}
                      onClick={() => {
                        onSelect?.(option);
                        close();
                      }}
                    />
                  ))}
              </HoverStateContext>
            </MenuCloseContextProvider>
          </div>
        </div>
      </FloatingLayer>
    </>
  );
}
