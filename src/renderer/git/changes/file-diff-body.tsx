import type { GitTarget } from '@vorn/client-core/devices/git-slice';
import { basename, joinPath } from '@vorn/gateway-api/paths';
import { displayStatus } from '@vorn/toolbox-protocol/git';
import { useRef } from 'react';
import { DiffBlock } from '../../code/diff-block';
import { useEditSessionState } from '../../files/use-edit-session-state';
import { useSessionNews } from '../../files/use-session-news';
import { useHasWriter } from '../../keys/use-has-writer';
import { useStore } from '../../store/app-store';
import { fileStore } from '../../store/files/file-store';
import { fileRef } from '../../store/files/resource-ref';
import { useResource } from '../../store/files/use-resource';
import { fileTabKey } from '../../store/side-panel/side-panel-slice';
import { EditableDiffBody } from '../diff/editable-diff-body';
import { BodyNote, changeOfLineEndings, LoadingBody, noContentNote } from '../notes';
import { type DiffContent, diffContent } from './diff-content';
import { useHeadContent } from './head-content';
import { PatchFileDiffBody } from './patch-file-diff-body';
import type { Change } from './shown-files';
import { useAtEachListing } from './use-at-each-listing';
import { useIsLink } from './use-is-link';

interface FileDiffBodyProps {
  target: GitTarget;
  /** The repository's top folder. */
  root: string;
  change: Change;
}

/** Shows what has changed in a file since HEAD. */
export function FileDiffBody({ target, root, change }: FileDiffBodyProps) {
  const { deviceId } = target;
  const environment = useStore((state) => state.environment);
  const path = joinPath(root, change.path);
  const sessionKey = fileTabKey(deviceId, path);
  const session = useEditSessionState(sessionKey);
  const head = useHeadContent(target, root, change);
  const isLink = useIsLink(target, path);
  // A deleted file is read, too, while it has an edit session: the session must hear that the file is gone, or back.
  const isRead = displayStatus(change.staged, change.unstaged) !== 'deleted' || session !== null;
  const ref = isRead ? fileRef(deviceId, path) : null;
  const { doc, failure } = useResource(ref);
  useAtEachListing(target, `${path}\0${isRead}`, async () => ref && fileStore().fetch(ref));

  const latest = useRef<DiffContent>({ kind: 'loading' });
  const next = diffContent({ change, head, isLink, doc, failure, session, shown: latest.current });
  const place = useRef<HTMLDivElement>(null);
  const isKept = useHasWriter(place, next.kind !== 'editor') && session !== null;
  if (!isKept) latest.current = next;
  const content = latest.current;
  useSessionNews(sessionKey, doc, session !== null, content.kind === 'editor');

  const name = basename(path);
  const show = () => {
    switch (content.kind) {
      case 'loading':
        return <LoadingBody />;
      case 'note':
        return <BodyNote>{content.note}</BodyNote>;
      case 'patch':
        return <PatchFileDiffBody target={target} change={change} />;
      case 'deleted':
        return <DiffBlock name={name} oldString={content.text} newString="" expandable />;
      case 'editor': {
        const text = doc?.kind === 'text' ? doc : null;
        const note = changeOfLineEndings(content.headText, text?.content ?? '') ?? noContentNote(change);
        return (
          <EditableDiffBody
            key={`${environment} ${deviceId} ${sessionKey}`}
            {...{ sessionKey, path, deviceId }}
            filename={name}
            oldText={content.headText}
            docContent={text?.content ?? ''}
            docToken={text?.token ?? null}
            emptyNote={<BodyNote>{note}</BodyNote>}
          />
        );
      }
    }
  };
  return <div ref={place}>{show()}</div>;
}
