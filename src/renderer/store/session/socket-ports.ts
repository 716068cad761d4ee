/*
 * Builds the two socket ports from the client core's factories and this window's own parts. Both
 * share the client version, connectivity and token reader, and each adds its address and what it
 * must know of the threads on show. The notification port also keeps its cursors in localStorage.
 */
import { createThreadFeedPort } from '@vorn/client-core/feed/thread-feed-socket';
import { type CursorStorage, createNotificationSessionPort } from '@vorn/client-core/notifications/notification-socket';
import { notificationWSURL, threadFeedWSURL } from '@vorn/gateway-api/environments';
import { getEnvironment } from '../gateway/environment';
import { rendererConnectivity } from '../gateway/online';
import { credential } from '../gateway/session-credential';
import { pinnedThreadIds, visibleThreadId } from './shown-threads';

// The ports through which a session opens its sockets. Each session has its own.

const common = {
  clientVersion: __VORN_CLIENT_VERSION__,
  connectivity: rendererConnectivity,
  token: credential.current,
};

export function createDesktopThreadFeedPort() {
  return createThreadFeedPort({
    ...common,
    // A function, so the environment is read at each call and not fixed when the port is created.
    url: (threadId) => threadFeedWSURL(getEnvironment(), threadId),
    getPinnedThreadIds: pinnedThreadIds,
  });
}

export function createDesktopNotificationPort() {
  return createNotificationSessionPort({
    ...common,
    url: () => notificationWSURL(getEnvironment()),
    cursorStorage,
    environment: getEnvironment,
    getVisibleThreadId: visibleThreadId,
  });
}

/**
 * Being async, these methods turn an error of localStorage, such as a full quota, into a rejected
 * promise.
 */
const cursorStorage: CursorStorage = {
  get: async (key) => localStorage.getItem(key),
  set: async (key, value) => localStorage.setItem(key, value),
  async removeByPrefix(prefix) {
    // Object.keys returns a finished array, so removing entries inside the loop skips none.
    for (const key of Object.keys(localStorage)) if (key.startsWith(prefix)) localStorage.removeItem(key);
  },
};
