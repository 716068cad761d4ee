/*
 * Draws the states that a reference's page can be in, using `ReferencePage` itself with fixed
 * Linear data and a refresh that does nothing. `STATES` holds the props, where an omitted flag
 * counts as false, and the default export makes a framed section of each.
 */
import { sampleComments, sampleIssue } from '../connectors/linear/sample-issues';
import { hydrateReferenceData } from './reference-details';
import { ReferencePage } from './reference-viewer';

export const title = 'Pages of references';

/**
 * Hydrated with its comments, unlike the bare `sampleIssue`, which serves below as an issue whose
 * comments have not come.
 */
const issue = hydrateReferenceData('linear', sampleIssue, { comments: { data: sampleComments, fetchedAt: '' } });

const STATES = [
  { label: 'Issue', data: issue },
  { label: 'Issue whose comments are still to come', data: sampleIssue, isResolving: true },
  { label: 'Issue that could not be read anew', data: { ...issue, labels: [], description: null }, hasFailed: true },
  { label: 'Loading', data: null, isResolving: true },
  { label: 'Reference that could not be read', data: null, hasFailed: true },
];

export default function ReferencePageSamples() {
  return STATES.map(({ label, data, isResolving = false, hasFailed = false }) => (
    <section
      key={label}
      aria-label={label}
      className="border-line-faint bg-popover-bg rounded-card flex max-h-150 min-h-50 w-full flex-col overflow-hidden border"
    >
      <ReferencePage
        refKind="linear"
        refKey={sampleIssue.id}
        data={data}
        isResolving={isResolving}
        hasFailed={hasFailed}
        onRefresh={() => {}}
      />
    </section>
  ));
}
