import { House, Inbox, LayoutGrid, SquarePen } from 'lucide-react';
import { IconButton } from '../components/ui/controls/icon-button';
import { MoreButton } from './more-button';
import { SectionHeader } from './section-header';
import { SidebarNavItem } from './sidebar-nav-item';

export const title = 'Sidebar';

const act = () => {};

export default function SidebarSamples() {
  return (
    <div className="bg-surface-chrome rounded-card w-full p-2">
      <SidebarNavItem icon={House} label="Home" active onClick={act} />
      <SidebarNavItem icon={Inbox} label="Inbox" badge={12} onClick={act} />
      <SidebarNavItem icon={LayoutGrid} label="A place with a name that is much too long for it" onClick={act} />
      <SectionHeader label="Pinned" onClick={act} />
      <SectionHeader label="Threads" action={<IconButton icon={SquarePen} size="small" aria-label="New thread" />} />
      <MoreButton onClick={act} />
    </div>
  );
}
