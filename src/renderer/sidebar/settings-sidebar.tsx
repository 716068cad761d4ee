import { useStore } from '../store/app-store';
import { Button } from '../workbench/controls';
import { ProfileRow } from './profile-row';

export function SettingsSidebar() {
  return (
    <nav className="flex min-h-0 grow flex-col justify-between p-2">
      <Button name="Back to app" onClick={useStore.getState().navigateBackToApp} />
      <ProfileRow />
    </nav>
  );
}
