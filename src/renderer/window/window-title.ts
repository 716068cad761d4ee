/*
 * A name is worked out from the open view or, when none is open, from the selected tab's page, and
 * a layout effect puts it in front of the title the document has already.
 */
import { selectThreadTitle } from '@vorn/client-core/threads/thread-selectors';
import { useLayoutEffect } from 'react';
import { selectedTab } from '../store/navigation/tab';
import { projectDisplayTitle } from '../store/sidebar/project-title';
import { type StoreView, useStoreView } from '../store/store-view';

const VIEW_NAMES = { home: 'Home', inbox: 'Inbox', plugins: 'Plugins', settings: 'Settings' };

/** Names the window after what it shows, so that people can tell several of them apart in the taskbar. */
export function useWindowTitle() {
  const name = useStoreView(nameInView);
  useLayoutEffect(() => {
    const { title } = document;
    document.title = `${name} – ${title}`;
    return () => {
      // With the old title back, the next run starts from it: Home – App becomes Inbox – App, not
      // Inbox – Home – App.
      document.title = title;
    };
  }, [name]);
}

function nameInView({ app, domain }: StoreView): string {
  const { appView: view } = app;
  const page = selectedTab(app)?.page;
  if (view?.type === 'projectSettings') {
    const project = domain.projects.find(({ id }) => id === view.projectId);
    return project ? projectDisplayTitle(project) : 'Project';
  }
  if (view) return VIEW_NAMES[view.type];
  return page?.type === 'thread' ? selectThreadTitle(domain, page.id) : 'New thread';
}
