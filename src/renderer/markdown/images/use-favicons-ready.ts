import { useEffect, useState } from 'react';
import { useMarkdownSources } from '../../store/markdown-context';
import { hostLabel } from './favicon';
import { imageStoreFor } from './remote-images';

/** Returns true once the icons of all these pages are loaded, so that they appear together, or after the timeout. */
export function useFaviconsReady(urls: readonly string[], timeoutMs = 1500): boolean {
  const { getFavicon } = useMarkdownSources();
  const store = imageStoreFor(getFavicon);
  const hosts = urls.map(hostLabel).join('|');
  const [readyHosts, setReadyHosts] = useState('');
  useEffect(() => {
    if (!hosts) return;
    const finish = () => setReadyHosts(hosts);
    const timer = setTimeout(finish, timeoutMs);
    const requests = hosts.split('|').map(store.resolve);
    let isWanted = true;
    void Promise.all(requests).then(() => isWanted && finish());
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [hosts, timeoutMs, store]);
  return readyHosts === hosts || hosts.split('|').every(store.isKnown);
}
