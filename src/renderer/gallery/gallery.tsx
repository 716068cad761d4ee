import type { ComponentType } from 'react';
import { Button } from '../components/ui/controls/button';
import { useIsDarkTheme } from '../components/ui/use-is-dark-theme';
import { useStore } from '../store/app-store';
import { bindAppStore } from '../store/bound-app-store';

// Fields that save themselves keep their text in the window's state.
bindAppStore(useStore);

/** `name.samples.tsx` beside any component: its default export shows the component in every state. */
interface Samples {
  default: ComponentType;
  title: string;
}

export const ALL_SAMPLES: readonly Samples[] = Object.values(
  import.meta.glob<Samples>('../**/*.samples.tsx', { eager: true }),
);

/** Multi-column layout would balance the columns by itself, but measure every sample several times whenever one changes. */
const COLUMNS = [0, 1, 2];

export function Gallery({ samples = ALL_SAMPLES }) {
  return (
    <main className="bg-surface-page h-screen overflow-y-auto px-10 pt-10 pb-8">
      <header className="mb-8 flex items-center">
        <h1 className="text-highlight text-title font-medium">Gallery</h1>
        <SchemeSwitch />
      </header>
      <div className="flex flex-wrap gap-x-9">
        {COLUMNS.map((column) => (
          <div key={column} className="min-w-0 flex-1 basis-85">
            {samples
              .filter((_, index) => index % COLUMNS.length === column)
              .map(({ default: Content, title }) => (
                <section key={title} aria-label={title} className="mb-8">
                  <h2 className="border-line-faint text-faint text-medium mb-3 border-b pb-1.5">{title}</h2>
                  <div className="flex flex-col items-start gap-3">
                    <Content />
                  </div>
                </section>
              ))}
          </div>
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
