import type { ReactNode } from 'react';
import { relativeAgoShort } from '../../references/reference-times';

export interface ActivityRowProps {
  icon: ReactNode;
  /** The class of the element around the icon. */
  iconClass?: string;
  at?: string | null;
  children: ReactNode;
  /** Stands between the text and the time. */
  end?: ReactNode;
}

/** Something that happened to a pull request or an issue. */
export function ActivityRow({ icon, iconClass = 'size-5', at, children, end }: ActivityRowProps) {
  const when = relativeAgoShort(at);
  return (
    <div className="text-normal text-muted flex items-center gap-2.5">
      <span className={`text-dim flex shrink-0 items-center justify-center ${iconClass}`}>{icon}</span>
      {/* What doesn't fit beside the text stands below it, where the dot that would lead there is clipped. */}
      <span className="min-w-0 overflow-clip [overflow-clip-margin:3px]">
        <span className="-ml-2.5 flex flex-wrap items-baseline">
          <span className="truncate pl-2.5">{children}</span>
          <span>
            {end && <span className="pl-2.5">{end}</span>}
            {when && (
              <span className="text-faint">
                <span className="inline-block w-2.5 text-center">·</span>
                {when}
              </span>
            )}
          </span>
        </span>
      </span>
    </div>
  );
}
