import { useStore } from '../store/app-store';
import { Button, Problem } from '../workbench/controls';

export function AccountDisabledView() {
  return (
    <main className="flex h-screen flex-col items-center justify-center gap-3">
      <Problem text="Your account is disabled." />
      <Button name="Sign out" onClick={() => useStore.getState().logout()} />
    </main>
  );
}
