import { selectLiveThreadsOfProject } from '@vorn/client-core/threads/thread-selectors';
import type { VProject } from '@vorn/gateway-api/projects';
import { useLayoutEffect } from 'react';
import { useStore } from '../../store/app-store';
import { useVornStore } from '../../store/session/session-scope';
import { projectDisplayTitle } from '../../store/sidebar/project-title';
import { useStableSelector } from '../../store/stable-selector';
import { ProjectDescription } from './project-description';
import { ProjectWorkdirPills } from './project-folders';
import { ProjectHeader } from './project-header';
import { ProjectThreads } from './project-threads';

/** A project's page: its description, its folders and its threads. */
export function ProjectSettingsView({ projectId }: { projectId: string | undefined }) {
  const project = useVornStore((state) => state.projects.find(({ id }) => id === projectId));
  const isKnown = useVornStore((state) => state.projectsSynced);
  // Runs before the next frame, so that one project's page never shows above the tabs of another.
  useLayoutEffect(() => {
    if (project || isKnown) useStore.getState().setSelectedProject(project ?? null);
  }, [project, isKnown]);
  return project && <ProjectSettingsPage key={project.id} project={project} />;
}

function ProjectSettingsPage({ project }: { project: VProject }) {
  const threads = useVornStore(useStableSelector((state) => selectLiveThreadsOfProject(state, project.id)));
  return (
    // In a low window, the whole page scrolls. Otherwise there would be no room for the threads.
    <section aria-label={projectDisplayTitle(project)} className="absolute inset-0 overflow-y-auto">
      <div className="max-w-page px-page-edge relative mx-auto flex h-full flex-col gap-4 pt-10">
        <ProjectHeader project={project} threads={threads} />
        <div
          data-hide-scrollbar=""
          className="scroll-mask-y -m-1 max-h-[22vh] shrink-0 overflow-y-auto p-1 [--scroll-mask-feather:24px] empty:hidden"
        >
          <ProjectWorkdirPills project={project} />
        </div>
        <ProjectDescription project={project} />
        <ProjectThreads threads={threads} />
      </div>
    </section>
  );
}
