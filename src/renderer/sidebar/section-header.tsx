import type { ReactNode } from 'react';

interface SectionHeaderProps {
  label: string;
  icon?: ReactNode;
  /** If given, the label is a button. */
  onClick?(): void;
  /** A control at the end of the row. */
  action?: ReactNode;
}

/** The heading of a list in the sidebar. */
export function SectionHeader({ label, icon, onClick, action }: SectionHeaderProps) {
  return (
    <div className="text-medium text-faint h-row mt-2 flex shrink-0 items-center gap-2 px-2 first:mt-0">
      {icon}
      <h2 className="min-w-0 truncate">
        {onClick ? (
          <button type="button" onClick={onClick} className="duration-hover hover:text-highlight transition-colors">
            {label}
          </button>
        ) : (
          label
        )}
      </h2>
      {action && <span className="ml-auto flex shrink-0">{action}</span>}
    </div>
  );
}
