import { useEffect } from 'react';
import { FindBar } from '../components/ui/find-in-page/find-bar';
import { ContentView } from './content-view';
import { followDesktop } from './follow-desktop';
import { useTrayThreads } from './tray-threads';

/** What there is only while somebody is signed in. */
export function SessionSurfaces() {
  useTrayThreads();
  useEffect(followDesktop, []);
  return (
    <>
      <ContentView />
      <FindBar />
    </>
  );
}
