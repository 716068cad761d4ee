import { useState } from 'react';
import { Dropdown } from '../components/ui/menus/dropdown';
import { FolderPicker } from './devices/folder-picker';
import { ChangelogEntryArticle } from './pages/changelog';
import { SectionHeader, SettingsBlock, SettingsRow, SwitchRow } from './rows';

export const title = 'Settings';

export default function SettingsSamples() {
  const [isOn, setIsOn] = useState(true);
  return (
    <>
      <div className="w-full">
        <SectionHeader title="Harbour" isFirst action={<Dropdown aria-label="Season" triggerLabel="Summer" />} />
        <SettingsBlock>
          <SwitchRow label="Ring the bell" description="At noon, and in fog" value={isOn} onChange={setIsOn} />
          <SwitchRow label="Light the pier" description="Not known yet" value={false} disabled onChange={() => {}} />
          <SettingsRow label="Boat shed" description="Where it is kept, and where it could be">
            <FolderPicker aria-label="Boat shed" value="/home/noor/skerry/harbour/north/boats" onChange={() => {}} />
            <FolderPicker aria-label="Next boat shed" value={null} onChange={() => {}} disabled />
          </SettingsRow>
          <SettingsRow label="Harbour master" description="Has the keys">
            Noor
          </SettingsRow>
        </SettingsBlock>
      </div>
      <ChangelogEntryArticle entry={NEWS} unseen />
      <ChangelogEntryArticle entry={OLD_NEWS} unseen={false} />
    </>
  );
}

const NEWS = {
  title: 'Quieter nights',
  publishedAt: '2026-05-20',
  imagePath: null,
  body: 'Notifications wait until a chat is finished, not until it is nearly finished.',
};
const OLD_NEWS = {
  title: 'Every plug-in, one window',
  publishedAt: '2026-05-06',
  imagePath: null,
  body: '- Results open where you talk about them.\n- The window remembers how wide you like its panel.',
};
