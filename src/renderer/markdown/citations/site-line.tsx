import { Favicon, hostLabel } from '../images/favicon';

const ICON_SIZE = 14;

/** Where a page is from. */
export const SiteLine = ({ url, icon: Icon = Favicon }: { url: string; icon?: typeof Favicon }) => (
  <div className="text-faint text-small flex items-center gap-1.5 font-mono">
    <Icon url={url} size={ICON_SIZE} />
    <span className="truncate">{hostLabel(url)}</span>
  </div>
);
