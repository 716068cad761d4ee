import type { ReactNode } from 'react';
import { useStore } from '../store/app-store';
import { Button } from '../workbench/controls';

export function ProfileRow({ children }: { children?: ReactNode }) {
  return (
    <div className="flex gap-2">
      {children}
      <Button name="Sign out" onClick={useStore.getState().logout} />
    </div>
  );
}
