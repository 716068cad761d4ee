import { useEffect } from 'react';
import { FindBar } from '../components/ui/find-in-page/find-bar';
import { ProjectSwitcher } from '../navigation/project-switcher';
import { useSessionStore } from '../store/session/session-scope';
import { ChangelogAnnouncement } from './changelog-announcement';
import { ContentView } from './content-view';
import { useKeyboardShortcuts } from './keyboard-shortcuts';
import { useTrayThreads } from './tray-threads';

/** The parts of the window that exist only while somebody is signed in. */
export function SessionSurfaces() {
  const { getState: session } = useSessionStore();
  useTrayThreads();
  useKeyboardShortcuts();
  useEffect(() => desktopBridge.onBillingReturn(() => void session().fetchUsage()), [session]);
  return (
    <>
      <ContentView />
      <ProjectSwitcher />
      <ChangelogAnnouncement />
      <FindBar />
    </>
  );
}
