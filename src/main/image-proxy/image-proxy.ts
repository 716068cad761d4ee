import { keepLatest } from '@vorn/gateway-api/keep-latest';
import type { Bridge } from '../bridge';
import { fetchImage } from './fetch-image';

const CACHE_CAP = 512;
const FAVICON_MAX_BYTES = 100_000;
const IMAGE_MAX_BYTES = 2_000_000;

/** The headers of a browser, since some sites refuse images to anything else. */
const IMAGE_HEADERS = {
  'User-Agent':
    'Mozilla/5.0 (Macintosh; Intel Mac OS X 10_15_7) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/124.0.0.0 Safari/537.36',
  Accept: 'image/avif,image/webp,image/png,image/*;q=0.8,*/*;q=0.5',
};

/** Fetches images of other sites for the pages, whose security policy allows them no such requests. */
export function answerImageRequests(bridge: Bridge) {
  const favicon = keepImages((host) => fetchImage(faviconServiceUrl(host), { maxBytes: FAVICON_MAX_BYTES }));
  const linkImage = keepImages((url) => fetchImage(url, { maxBytes: IMAGE_MAX_BYTES, headers: IMAGE_HEADERS }));
  bridge.handle('getFavicon', (_page, host) => (isHost(host) ? favicon(host) : null));
  bridge.handle('getLinkImage', (_page, url) => (isHttps(url) ? linkImage(url) : null));
}

function isHost(value: unknown) {
  return typeof value === 'string' && /^[a-z0-9.-]+$/i.test(value);
}

function isHttps(value: unknown) {
  return typeof value === 'string' && /^https:\/\//i.test(value);
}

function faviconServiceUrl(host: string) {
  return `${__FAVICON_SERVICE__}/s2/favicons?domain=${encodeURIComponent(host)}&sz=64`;
}

/** Returns a function that remembers the latest answers, also null, and shares requests that are still running. */
export function keepImages(fetch: (key: string) => Promise<string | null>) {
  const images = new Map<string, Promise<string | null>>();
  return (key: string): Promise<string | null> => {
    const image = images.get(key) ?? fetch(key);
    keepLatest(images, key, image, CACHE_CAP);
    return image;
  };
}
