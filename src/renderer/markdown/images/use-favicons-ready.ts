import { hostLabel } from '@vorn/toolbox-protocol/site-display';
import { useEffect, useState } from 'react';
import { useMarkdownSources } from '../sources';
import { imageStoreFor } from './remote-images';

/** Whether the icons of these pages are known: they then appear together. After the timeout they have to do without. */
export function useFaviconsReady(urls: readonly string[], timeoutMs = 1500): boolean {
  const { getFavicon } = useMarkdownSources();
  const hosts = urls.map(hostLabel).join('|');
  const [readyHosts, setReadyHosts] = useState('');
  useEffect(() => {
    if (!hosts) return;
    const finish = () => setReadyHosts(hosts);
    const timer = setTimeout(finish, timeoutMs);
    const requests = hosts.split('|').map(imageStoreFor(getFavicon).resolve);
    let isWanted = true;
    void Promise.all(requests).then(() => isWanted && finish());
    return () => {
      isWanted = false;
      clearTimeout(timer);
    };
  }, [hosts, timeoutMs, getFavicon]);
  return readyHosts === hosts;
}
