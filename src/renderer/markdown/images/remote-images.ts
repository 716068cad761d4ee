import { keepLatest } from '@vorn/gateway-api/keep-latest';
import { useEffect, useState } from 'react';

/** Returns a data URL, or null when there is nothing to show. */
type FetchImage = (key: string) => Promise<string | null>;

const CACHE_CAP = 256;

type ImageStore = ReturnType<typeof createImageStore>;

const stores = new WeakMap<FetchImage, ImageStore>();

/** Views with the same fetch function share one store. */
export function imageStoreFor(fetchImage: FetchImage): ImageStore {
  const store = stores.get(fetchImage) ?? createImageStore(fetchImage);
  stores.set(fetchImage, store);
  return store;
}

function createImageStore(fetchImage: FetchImage) {
  /** Least recently used first. Null means that there is no image, and is kept like one. */
  const cache = new Map<string, string | null>();
  const inFlight = new Map<string, Promise<string | null>>();

  function keep(key: string, image: string | null) {
    keepLatest(cache, key, image, CACHE_CAP);
    return image;
  }

  async function load(key: string) {
    const image = await fetchImage(key).catch(() => null);
    inFlight.delete(key);
    return keep(key, image || null);
  }

  return {
    isKnown: (key: string) => cache.has(key),
    /** Returns null if there is no image, and also while that is unknown. */
    peek: (key: string) => cache.get(key) ?? null,
    async resolve(key: string) {
      const known = cache.get(key);
      if (known !== undefined) return keep(key, known);
      const request = inFlight.get(key) ?? load(key);
      inFlight.set(key, request);
      return request;
    },
  };
}

/** Returns null until the image is loaded. A cached one is returned at once. */
export function useRemoteImage(key: string | null, fetchImage: FetchImage): string | null {
  const store = imageStoreFor(fetchImage);
  const begin = () => ({ key, image: key === null ? null : store.peek(key) });
  const [shown, setShown] = useState(begin);
  if (shown.key !== key) setShown(begin);
  useEffect(() => {
    if (key === null) return;
    let isWanted = true;
    void store.resolve(key).then((image) => {
      if (isWanted) setShown((current) => (current.image === image ? current : { key, image }));
    });
    return () => {
      isWanted = false;
    };
  }, [key, store]);
  return shown.image;
}
