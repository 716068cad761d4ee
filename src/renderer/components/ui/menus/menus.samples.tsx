import { FolderInput, Inbox, Monitor, Pencil, Pin, Target, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { Line } from '../../../gallery/line';
import { Button } from '../controls/button';
import { IconButton } from '../controls/icon-button';
import { ContextMenu, type ContextMenuItem, ContextMenuItems, useContextMenu } from './context-menu';
import { Dropdown } from './dropdown';
import { useMenuClose } from './menu-close';
import { MenuDivider, MenuHeader, MenuRow } from './menu-rows';
import { RichRow } from './rich-row';

export const title = 'Menus';

const PROJECTS = ['Skerry Line', 'Harbour', 'No project'];

export const ITEMS: ContextMenuItem[] = [
  { label: 'Pin', icon: <Pin size={15} />, hotkey: 'P' },
  { label: 'Rename', icon: <Pencil size={15} /> },
  {
    label: 'Move to project',
    icon: <FolderInput size={15} />,
    submenu: PROJECTS.map((label) => ({ label, icon: <Target size={15} /> })),
  },
  { label: 'Mark as unread', icon: <Inbox size={15} />, disabled: true },
  { divider: true },
  { label: 'Delete', icon: <Trash2 size={15} />, danger: true },
];

export default function MenuSamples() {
  const { contextMenu, showContextMenu, hideContextMenu } = useContextMenu();
  const [often, setOften] = useState('Daily');
  const choice = {
    options: ['Hourly', 'Daily', 'Weekly'],
    selected: often,
    label: String,
    onSelect: setOften,
    'aria-label': 'How often',
  };
  return (
    <>
      <Line label="pointer">
        <Button
          onClick={(event) => showContextMenu(event, ITEMS)}
          onContextMenu={(event) => showContextMenu(event, ITEMS)}
        >
          Menu at the pointer
        </Button>
        {contextMenu && <ContextMenu {...contextMenu} onClose={hideContextMenu} />}
      </Line>
      <Line label="dropdown">
        <Dropdown {...choice} align="left" />
        <Dropdown {...choice} align="left" variant="chip" leadingIcon={<Monitor size={14} />} />
      </Line>
      <Line>
        <Dropdown {...choice} align="left" variant="ghost" chevron="hover" />
        <Dropdown {...choice} align="left" variant="minimal" placement="above" />
        <Dropdown {...choice} align="left" variant="icon" chevron="none" menuWidth={200} />
      </Line>
      <Line label="own rows">
        <Dropdown triggerLabel="Models" align="left" menuWidth={220}>
          <MenuHeader>Included</MenuHeader>
          <RichRow label="Standard" detailContent="Quick, and enough for most work." hotkey="1" isSelected />
          <RichRow label="Premium" detailContent="Thinks longer, and costs more of the plan." hotkey="2" />
          <RichRow
            label="Premium with a long name"
            labelSuffix="High"
            labelFade
            isSelected={false}
            meta={(isHovered) => isHovered && <IconButton icon={Pencil} aria-label="Edit" size="small" />}
          />
          <MenuRow label="Unavailable" disabled />
          <MenuDivider />
          <MenuRow label="Stays open" closeOnSelect={false} />
        </Dropdown>
        <Dropdown triggerLabel="Actions" align="left" menuWidth="auto">
          <Actions />
        </Dropdown>
      </Line>
      <div className="rounded-menu border-line bg-popover-bg shadow-popover w-full border p-1">
        <ContextMenuItems items={ITEMS} onClose={() => {}} />
        <MenuRow icon={<Target size={15} />} label="Reached by keys" highlighted isSelected />
      </div>
    </>
  );
}

function Actions() {
  return <ContextMenuItems items={ITEMS} onClose={useMenuClose() ?? (() => {})} />;
}
