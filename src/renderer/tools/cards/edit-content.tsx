import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { isToolError } from '@vorn/client-core/feed/tool-call-state';
import { basename } from '@vorn/gateway-api/paths';
import { DiffBlock } from '../../code/diff-block';
import { HighlightedCodeBlock } from '../../code/highlighted-code-block';
import { writtenFile } from '../important-tools';
import { ScrollBox } from './scroll-box';

/** The change of an edited file, or the text that was written. */
export function EditContent({ tc }: { tc: ToolCallInfo }) {
  const name = basename(writtenFile(tc)) || 'file';
  const { old_string: before, new_string: after, content } = tc.args;
  if (isToolError(tc)) {
    return (
      <ScrollBox className="max-h-50">
        <p className="text-small text-primary py-2.5 pr-(--free-edge) pl-3 font-mono leading-[18px] wrap-anywhere whitespace-pre-wrap">
          {tc.result || 'Edit failed.'}
        </p>
      </ScrollBox>
    );
  }
  const startLine = tc.resultMetadata?.type === 'edit_file' ? tc.resultMetadata.startLine : undefined;
  return (
    <ScrollBox className="max-h-75">
      {typeof before === 'string' && typeof after === 'string' && (
        <DiffBlock name={name} oldString={before} newString={after} startLine={startLine} />
      )}
      {typeof content === 'string' && !before && (
        <div className="pr-7">
          <HighlightedCodeBlock filename={name} contents={content} />
        </div>
      )}
    </ScrollBox>
  );
}
