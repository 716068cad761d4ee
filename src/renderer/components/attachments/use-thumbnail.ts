/// <reference lib="esnext.typedarrays" />
import { keepLatest } from '@vorn/gateway-api/keep-latest';
import { useEffect, useState } from 'react';

const MAX_KEPT = 200;

/** Small pictures as data URLs, by the path or address of the original. */
const thumbnails = new Map<string, string>();

/**
 * Returns the address of a small picture: undefined until `make` has made it, null if that has failed. For another
 * source, the component needs another `key`.
 */
export function useThumbnail(source: string, make: (source: string) => Promise<Blob>): string | null | undefined {
  const [address, setAddress] = useState<string | null | undefined>(thumbnails.get(source));
  useEffect(() => {
    if (address !== undefined) return;
    let isWanted = true;
    const show = async () => {
      const picture = await make(source);
      const url = `data:${picture.type};base64,${(await picture.bytes()).toBase64()}`;
      if (!isWanted) return;
      keepLatest(thumbnails, source, url, MAX_KEPT);
      setAddress(url);
    };
    show().catch(() => isWanted && setAddress(null));
    return () => {
      isWanted = false;
    };
  }, [source, make, address]);
  return address;
}
