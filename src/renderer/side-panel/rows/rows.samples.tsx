/*
 * Draws the cards and rows of the side panel with made-up work, so that their states can be seen
 * together. Jobs and subagents come from the sample makers, while provenance and links are written
 * out here. One piece of state, `isOpen`, shows or hides the finished work below its toggle. The
 * other callbacks get `act`, so a click on a card or link changes nothing.
 */
import { useState } from 'react';
import { ProvenanceGlyphs } from '../../tools/provenance/provenance-popover';
import { LinkDenseRow } from '../overview/links-list';
import { GroupToggle } from './group-toggle';
import { JobRow } from './job-rows';
import { sampleJob, sampleSubagent } from './sample-work';
import { SubagentCard } from './subagent-cards';
import { WorkCard } from './work-card';

export const title = 'Side panel: what the agent has going';

/**
 * One shared function that does nothing. Cards still get a real handler, and those given
 * `onCancel` show their stop control.
 */
const act = () => {};
/**
 * A long title. Its card also has a `parentLabel`, so the two must share the width of one line.
 */
const LONG = 'Find every place that reads a hold’s end and does not know about the grace';
/**
 * Started 252 seconds before this module was loaded, so the time begins near 4m 12s and is longer
 * if the page is opened later. `endedAt: null` has to be here, since `sampleJob` gives its jobs a
 * fixed end that would otherwise stay.
 */
const running = { status: 'running', startedAt: new Date(Date.now() - 252_000).toISOString(), endedAt: null } as const;
/**
 * The origin shown by the glyphs in the last card. `as const` keeps `deviceKind` the literal
 * 'server' instead of widening it to any string.
 */
const server = {
  deviceName: 'Harbour server',
  deviceSlug: 'server',
  deviceKind: 'server',
  timestamp: '2026-05-21T09:41:00Z',
  modelName: 'Tamsel Swift',
  modelSlug: 'tamsel-swift',
} as const;

export default function RowSamples() {
  // Starts open, so the finished, failed and cancelled cards show without a click.
  const [isOpen, setIsOpen] = useState(true);
  return (
    <div className="bg-popover-bg flex w-full flex-col gap-1.5 p-2">
      <SubagentCard
        thread={sampleSubagent('Check the refund rules', { status: 'running' })}
        activity="Reading refunds.md"
        modelName="Tamsel Swift"
        onClick={act}
        onCancel={act}
      />
      <SubagentCard
        thread={sampleSubagent(LONG, { status: 'running' })}
        activity="Searching expires"
        parentLabel="Fix double booking"
        modelName="Tamsel Swift"
        onClick={act}
        onCancel={act}
      />
      <JobRow running job={sampleJob('npm run dev -- --port 5173', running)} onClick={act} onCancel={act} />
      <GroupToggle label="Completed" open={isOpen} onToggle={() => setIsOpen(!isOpen)} />
      {isOpen && (
        <>
          <SubagentCard
            thread={sampleSubagent('Compare the two holiday lists')}
            activity={null}
            modelName="Tamsel Swift"
            onClick={act}
          />
          <SubagentCard
            thread={sampleSubagent('Where do mails say “five minutes”?', { subagentProfile: 'fast_search' })}
            activity={null}
            modelName={null}
            onClick={act}
          />
          <SubagentCard
            thread={sampleSubagent('Translate the ticket into eleven languages', { status: 'failed' })}
            activity={null}
            modelName="Tamsel Steady"
            onClick={act}
          />
          <JobRow job={sampleJob('npm run import:stops -- --since yesterday', { status: 'failed' })} onClick={act} />
          <JobRow job={sampleJob("find / -name '*.tide' -newer ebb.txt", { status: 'cancelled' })} onClick={act} />
          <JobRow job={sampleJob('npm test -- seats')} onClick={act} />
        </>
      )}
      <WorkCard icon={null} title="Look at the build again" note="Today 14:32" onOpen={act}>
        On a device
        <span className="relative z-1 ml-auto flex w-5 justify-center">
          <ProvenanceGlyphs single={server} />
        </span>
      </WorkCard>
      <div>
        <LinkDenseRow
          link={{ kind: 'github_pr', key: 'skerry/booking#318' }}
          data={{ title: 'Hold seats for as long as payment is open' }}
          onOpen={act}
        />
        <LinkDenseRow link={{ kind: 'linear', key: 'SKY-214' }} data={null} onOpen={act} />
        <LinkDenseRow
          link={{ kind: 'url', key: 'https://bank.example/windows' }}
          data={{ title: 'Payment windows · Fjord Bank for merchants' }}
          onOpen={act}
        />
        <LinkDenseRow link={{ kind: 'ticket', key: '118' }} data={{ title: 'Leads nowhere' }} onOpen={act} />
      </div>
    </div>
  );
}
