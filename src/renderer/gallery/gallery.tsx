import type { ComponentType } from 'react';
import { Button } from '../components/ui/controls/button';
import { useIsDarkTheme } from '../components/ui/use-is-dark-theme';

/** `name.samples.tsx` beside any component: its default export shows the component in every state. */
interface Samples {
  default: ComponentType;
  title: string;
}

const samples = Object.entries(import.meta.glob<Samples>('../**/*.samples.tsx', { eager: true }));

export function Gallery() {
  return (
    <main className="bg-surface-page h-screen overflow-y-auto px-10 pt-10 pb-8">
      <header className="mb-8 flex items-center">
        <h1 className="text-highlight text-title font-medium">Gallery</h1>
        <SchemeSwitch />
      </header>
      <div className="columns-[340px] gap-9">
        {samples.map(([path, { default: Content, title }]) => (
          <section key={path} aria-label={title} className="mb-8 break-inside-avoid">
            <h2 className="border-line-faint text-faint text-medium mb-3 border-b pb-1.5">{title}</h2>
            <div className="flex flex-col items-start gap-3">
              <Content />
            </div>
          </section>
        ))}
      </div>
    </main>
  );
}

function SchemeSwitch() {
  const isDark = useIsDarkTheme();
  return (
    <Button className="ml-auto" onClick={() => document.documentElement.classList.toggle('dark')}>
      {isDark ? 'Light' : 'Dark'}
    </Button>
  );
}
