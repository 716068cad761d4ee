import { createContext, type ReactNode, useContext, useMemo, useState } from 'react';
import { HoverStateContext, useHoverGroupState } from '../../components/ui/hover-details/hover-group';

interface ActivePreview {
  /** The key of the open preview; null while none is open. */
  activeKey: string | null;
  activate(key: string | null): void;
}

const ActivePreviewContext = createContext<ActivePreview>({ activeKey: null, activate() {} });

export const useActivePreview = () => useContext(ActivePreviewContext);

/** Opens at most one of the previews in it. The first opens after a delay, and its neighbours then open at once. */
export function PreviewGroup({ className, children }: { className?: string; children: ReactNode }) {
  const { hoverState, onMouseEnter, onMouseLeave } = useHoverGroupState();
  const [activeKey, activate] = useState<string | null>(null);
  const preview = useMemo(() => ({ activeKey, activate }), [activeKey]);
  return (
    <HoverStateContext value={hoverState}>
      <ActivePreviewContext value={preview}>
        <div
          role="none"
          onMouseEnter={onMouseEnter}
          onMouseLeave={() => {
            activate(null);
            onMouseLeave();
          }}
          className={className}
        >
          {children}
        </div>
      </ActivePreviewContext>
    </HoverStateContext>
  );
}
