import type { LucideIcon } from 'lucide-react';
import { Dot } from '../components/ui/dot';

interface SidebarNavItemProps {
  icon: LucideIcon;
  label: string;
  active?: boolean;
  /** The number of things that wait there. */
  badge?: number;
  /** Whether something there is new to the user. */
  dot?: boolean;
  onClick(): void;
}

/** A button that leads to a page beside the sidebar. */
export function SidebarNavItem({
  icon: Icon,
  label,
  active = false,
  badge = 0,
  dot = false,
  onClick,
}: SidebarNavItemProps) {
  const look = active ? 'bg-surface-active text-highlight' : 'text-primary hover:bg-surface-hover hover:text-highlight';
  return (
    <button
      type="button"
      aria-current={active ? 'page' : undefined}
      onClick={onClick}
      className={`group rounded-medium text-medium h-row duration-hover flex w-full shrink-0 items-center gap-2 px-2 text-left -outline-offset-2 transition-colors ${look}`}
    >
      <span
        className={`duration-hover flex w-4 shrink-0 justify-center transition-colors ${active ? '' : 'text-dim group-hover:text-highlight'}`}
      >
        <Icon size={15} />
      </span>
      <span className="truncate">{label}</span>
      {dot && (
        <>
          <Dot size="small" className="bg-accent" />
          <span className="sr-only">, unread</span>
        </>
      )}
      {badge > 0 && (
        <span className="text-small text-muted bg-surface-active ml-auto inline-flex h-4.5 min-w-4.5 shrink-0 items-center justify-center rounded-full px-1.5 tabular-nums">
          {badge}
        </span>
      )}
    </button>
  );
}
