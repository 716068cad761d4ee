import type { ReactNode } from 'react';
import { relativeAgoShort } from '../../references/reference-times';

export interface ActivityRowProps {
  icon: ReactNode;
  /** The class of the element around the icon. */
  iconClass?: string;
  at?: string | null;
  children: ReactNode;
}

/** Something that happened to a pull request or an issue. */
export function ActivityRow({ icon, iconClass = 'size-5', at, children }: ActivityRowProps) {
  const when = relativeAgoShort(at);
  return (
    <div className="text-normal text-muted flex items-center gap-2.5">
      <span className={`text-dim flex shrink-0 items-center justify-center ${iconClass}`}>{icon}</span>
      <span dir="ltr" className="flex min-w-0 gap-1">
        <span className="truncate">{children}</span>
        {when && <span className="text-faint shrink-0">· {when}</span>}
      </span>
    </div>
  );
}
