import { httpURL } from '@vorn/gateway-api/environments';
import { useState } from 'react';
import { getEnvironment } from '../store/gateway/environment';

/** The picture of an entry. If it can't be loaded, nothing takes its place. */
export function ChangelogPicture({ path, className = '' }: { path: string; className?: string }) {
  const [hasFailed, setHasFailed] = useState(false);
  if (hasFailed) return null;
  return (
    <img
      src={changelogAssetUrl(path)}
      alt=""
      loading="lazy"
      draggable={false}
      onError={() => setHasFailed(true)}
      className={`border-line-faint rounded-large block aspect-[auto_20/9] w-full border ${className}`}
    />
  );
}

const changelogAssetUrl = (imagePath: string) => httpURL(getEnvironment()) + imagePath;
