import { Button } from '../components/ui/controls/button';
import { Composer } from '../composer/composer';

export const HomeView = ({ onFiles }: { onFiles: () => void }) => (
  <section className="absolute inset-0 flex flex-col">
    <div className="grow p-4">
      <Button onClick={onFiles}>Files</Button>
    </div>
    <div className="max-w-home mx-auto flex min-h-0 w-[calc(100%-16px)] flex-col pb-1">
      <Composer variant="home" />
    </div>
  </section>
);
