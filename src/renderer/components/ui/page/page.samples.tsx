import { Sparkles, Trash2 } from 'lucide-react';
import { Line } from '../../../gallery/line';
import { ActionButton } from './action-button';
import { Card } from './card';
import { PageHeader } from './page-header';
import { SectionDivider } from './section-divider';

export const title = 'Parts of pages';

export default function PageSamples() {
  return (
    <>
      <PageHeader title="Harbours" subtitle="Where the boats sleep, and who has the keys." gap="0.5rem" />
      <Card className="px-inset text-normal w-full py-3">A card that only says something</Card>
      <Card as="button" type="button" interactive className="px-inset text-normal w-full py-3 text-left">
        A card to click on
      </Card>
      <div className="w-full">
        <SectionDivider label="Yesterday" />
      </div>
      <Line label="rest">
        <ActionButton label="Test" />
        <ActionButton icon={Sparkles} iconPosition="start" label="Ask somebody" />
        <ActionButton icon={Trash2} variant="danger" label="Remove" />
        <ActionButton variant="accent" label="Connect" disabled />
      </Line>
      <Line label="busy">
        <ActionButton loading label="Test" />
        <ActionButton loading icon={Sparkles} iconPosition="start" label="Ask somebody" loadingLabel="Starting…" />
        <ActionButton loading variant="accent" label="Connect" loadingLabel="Connecting…" />
      </Line>
      <Line label="too long">
        <ActionButton icon={Sparkles} maxWidth="160px" label="Ask everybody on the island" />
      </Line>
    </>
  );
}
