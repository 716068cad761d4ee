/*
 * Lays out the task card and the footer of a subagent's tab in labelled frames, with sample
 * records, so that their states can be looked at together. The pieces get their data as props, and
 * a line of Markdown stands where the transcript would be.
 */
import type { ReactNode } from 'react';
import { MarkdownView } from '../markdown/markdown-view';
import { sampleSubagent } from './rows/sample-work';
import { SubagentFooter, TaskCard } from './subagent-tab-view';

export const title = 'A subagent’s tab';

/**
 * The inset is set here because TaskCard takes its margin and padding from it, and no
 * SubagentTabView surrounds it.
 */
const Tab = ({ label, children }: { label: string; children: ReactNode }) => (
  <section
    aria-label={label}
    className="border-line-faint bg-popover-bg rounded-card w-full overflow-hidden border [--spacing-inset:12px]"
  >
    {children}
  </section>
);

const TASK = `Read the refund rules and list every place where they assume that a payment takes five minutes.

Don’t change anything.`;

export default function SubagentTabSamples() {
  // The running sample starts 84 seconds before the render, so its time begins near 1m 24s. In the
  // last frame, a null end leaves out the duration, and an undefined child leaves a dash without a
  // model label.
  return (
    <>
      <Tab label="Running">
        <div className="px-5 pb-3">
          <TaskCard task={TASK} />
          <MarkdownView text="Three places assume it. Two are plain numbers, the third hides in a sentence of the mail." />
        </div>
        <SubagentFooter
          child={sampleSubagent(TASK, { status: 'running', createdAt: new Date(Date.now() - 84_000).toISOString() })}
          modelName="Tamsel Swift"
        />
      </Tab>
      <Tab label="Failed">
        <div className="px-5">
          <TaskCard task="Translate the ticket into eleven languages." />
        </div>
        <SubagentFooter child={sampleSubagent('', { status: 'failed' })} modelName="Tamsel Steady" />
      </Tab>
      <Tab label="Other states">
        <SubagentFooter child={sampleSubagent('', { status: 'pending', createdAt: null })} modelName="Tamsel Swift" />
        <SubagentFooter child={sampleSubagent('')} modelName="Tamsel Swift" />
        <SubagentFooter child={sampleSubagent('', { status: 'cancelled' })} modelName="Tamsel Swift" />
        <SubagentFooter
          child={sampleSubagent('', { status: 'suspended', completedAt: null })}
          modelName="Tamsel Swift"
        />
        <SubagentFooter child={undefined} modelName={null} />
      </Tab>
    </>
  );
}
