import { Line } from '../gallery/line';
import { CitationGroup } from '../markdown/citations/citation-group';
import { EmbeddedReferenceCards } from '../markdown/citations/embedded-reference-cards';
import { sampleSources } from '../markdown/sample-sources';
import { MarkdownSourcesContext } from '../store/markdown-context';
import { PriorityBars } from './issue-cards';
import { StatusIcon } from './linear-icons';
import { LabelPill } from './linear-label';
import { Avatar, UnassignedAvatar } from './people';
import type { CISummary, PRStateKind } from './pull-request';
import { CIStatusIcon, CommentIcon, PRStateIcon } from './pull-request-icons';
import { sampleReferences } from './sample-references';

export const title = 'References';

const PR_STATES: PRStateKind[] = ['open', 'draft', 'queued', 'merged', 'closed'];
const CI_STATES: CISummary['state'][] = ['passing', 'pending', 'failing'];
const STATUS_TYPES = ['triage', 'backlog', 'unstarted', 'started', 'completed', 'canceled', 'duplicate'];
const citable = (kind: string) => sampleReferences.filter((item) => item.kind === kind).map(({ id }) => id);

export default function ReferenceSamples() {
  return (
    <MarkdownSourcesContext value={sampleSources}>
      <p className="text-large">
        The office gives heights in metres.
        <CitationGroup citeIds={citable('web')} /> The map learns of it with{' '}
        <CitationGroup citeIds={['HAR-42', 'github_pr:harbour/map#121']} />, and{' '}
        <CitationGroup citeIds={['harbour/map#128']} /> reads them right. Nobody knows{' '}
        <CitationGroup citeIds={['linear:HAR-0']} /> yet.
      </p>
      <div className="w-full">
        <EmbeddedReferenceCards
          citeKeys={['web:1', 'web:2', ...citable('linear'), ...citable('github_pr'), 'linear:HAR-0']}
        />
      </div>
      <Line label="pulls">
        {PR_STATES.map((kind) => (
          <PRStateIcon key={kind} kind={kind} size={16} nudge={false} />
        ))}
        {CI_STATES.map((state) => (
          <CIStatusIcon key={state} ci={{ state, total: 1, passed: 0, failed: 0, pending: 0 }} size={16} />
        ))}
        <CommentIcon size={16} />
      </Line>
      <Line label="issues">
        {STATUS_TYPES.map((type) => (
          <StatusIcon key={type} statusType={type} statusName={null} />
        ))}
        <StatusIcon statusType="started" statusName="In Review" />
      </Line>
      <Line label="priority">
        {[0, 1, 2, 3, 4].map((value) => (
          <PriorityBars key={value} value={value} />
        ))}
      </Line>
      <Line label="people">
        <Avatar name="Noor Haddad" />
        <Avatar name="" />
        <UnassignedAvatar />
        <LabelPill name="Tides" />
      </Line>
    </MarkdownSourcesContext>
  );
}
