import { useStore } from '../store/app-store';
import { Button, Problem } from '../workbench/controls';

export function UpdateRequiredView() {
  return (
    <main className="flex h-screen flex-col items-center justify-center gap-3">
      <Problem text="The gateway no longer supports this version of Vorn." />
      <Button name="Sign out" onClick={() => useStore.getState().logout()} />
    </main>
  );
}
