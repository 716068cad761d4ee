import { basename } from '@vorn/gateway-api/paths';
import { deviceTitle } from '@vorn/toolbox-protocol/device-display';
import { useEffect, useMemo, useRef, useState } from 'react';
import { isMarkdownPath, looksBinary } from '../../files/binary-and-markdown-names';
import { CachedCopyNotice } from '../../files/cached-copy-notice';
import { editStateOf, obstacleOf, useEditSessionState, useSessionNews } from '../../files/edit-state';
import { FileDialogs, type OpenDialog } from '../../files/editor/file-dialogs';
import { FileBody } from '../../files/file-body';
import { useHasWriter } from '../../keys/use-has-writer';
import { useStore } from '../../store/app-store';
import { fileStore } from '../../store/files/file-store';
import type { ResourceDoc } from '../../store/files/resource-doc';
import { fileRef } from '../../store/files/resource-ref';
import { useResource } from '../../store/files/use-resource';
import { useVornStore } from '../../store/session/session-scope';
import { closePanelTab } from '../../store/side-panel/close-tab-with-files';
import { fileTabKey, selectSidePanelForThread } from '../../store/side-panel/side-panel-slice';
import { editWarning, FileHeader } from './file-header';
import { type FolderView, FolderViews, refreshRepository } from './folder-views';
import { useNewsFromAfar } from './use-news-from-afar';

export interface FileViewerProps {
  threadId: string;
  tabId: string;
  path: string;
  /** Null for this machine. */
  deviceId: string | null;
  /** What the tab takes the path for, which may be wrong. */
  kind: 'file' | 'directory';
}

/** Shows a file or folder, whichever the path turns out to be. Another path needs another `key`. */
export function FileViewer({ threadId, tabId, path, deviceId, kind }: FileViewerProps) {
  const ref = useMemo(() => fileRef(deviceId, path), [deviceId, path]);
  const key = fileTabKey(deviceId, path);
  const thisMachine = useVornStore((state) => state.currentDeviceId);
  const device = useVornStore((state) => state.devices.find((one) => one.deviceId === ref.device));
  const { doc, status, failure } = useResource(ref, preferenceFor(path, kind));
  const session = useEditSessionState(key);
  const obstacle = useMemo(() => obstacleOf(doc), [doc]);
  const editDevice = ref.device ?? thisMachine;
  const edit = editStateOf(doc, obstacle, session, editDevice !== null);
  const [isSource, setIsSource] = useState(false);
  const [dialog, setDialog] = useState<OpenDialog | null>(null);
  const trouble = edit.isMissing ? 'missing' : editWarning(edit) === null ? null : 'warning';
  if (dialog !== null && dialog !== trouble) setDialog(null); // the problem was solved elsewhere

  const resolvedKind = kindOf(doc) ?? kind;
  const hasMarkdown = resolvedKind === 'file' && isMarkdownPath(path) && doc?.kind === 'text';
  const isRendered = hasMarkdown && !isSource;
  const place = useRef<HTMLDivElement>(null);
  const isForEditor = edit.showsEditor && !isRendered;
  const isKept = useHasWriter(place, !isForEditor) && session !== null;
  const showsEditor = isForEditor || isKept;
  if (isKept && isRendered) setIsSource(true); // it was a draft a moment ago

  const [chosenView, setChosenView] = useState<FolderView>('files');
  const target =
    resolvedKind === 'directory' && !showsEditor && editDevice !== null
      ? { deviceId: editDevice, workdir: path }
      : null;
  const view = target ? chosenView : 'files';
  useNewsFromAfar(view === 'files' ? ref.device : null, path);

  useCorrectedKind({ threadId, tabId, path, deviceId, kind }, resolvedKind);
  useSessionNews(key, doc, session !== null, showsEditor);

  const text = doc?.kind === 'text' ? doc : null;
  const isBehind = edit.isOutgrown && obstacle === null;
  // The session has found a text that can't be edited, and the file store has an older one: the file is read again, but
  // only once for each text.
  // biome-ignore lint/correctness/useExhaustiveDependencies: runs once for each text
  useEffect(() => {
    if (isBehind) fileStore().invalidate(ref);
  }, [isBehind, text?.content, ref]);

  const file = { threadId, tabId, path, deviceId: ref.device, name: basename(path) || path, sessionKey: key };
  const body = (
    <div ref={place} className="contents">
      <FileBody
        {...file}
        resource={ref}
        doc={doc}
        status={status}
        failure={failure}
        deviceName={device ? deviceTitle(device) : null}
        editDevice={showsEditor ? editDevice : null}
        isRendered={isRendered}
        onSaveBlocked={() => setDialog(trouble)}
      />
    </div>
  );
  return (
    <>
      <FileHeader
        {...file}
        kind={resolvedKind}
        edit={edit}
        isRendered={hasMarkdown ? isRendered : null}
        onRender={() => {
          place.current?.querySelector('textarea')?.blur(); // or the text would stay for whoever writes in it
          setIsSource(!isSource);
        }}
        isRefreshing={view === 'files' && doc !== null && status === 'loading'}
        onRefresh={() =>
          target && view !== 'files'
            ? refreshRepository(view, target)
            : fileStore().invalidate(ref, { subtree: doc?.kind === 'dir' })
        }
        view={view}
        onSwitchView={target ? setChosenView : undefined}
        onExplain={setDialog}
      />
      {doc && failure && <CachedCopyNotice />}
      {target ? (
        <FolderViews threadId={threadId} view={view} target={target}>
          {body}
        </FolderViews>
      ) : (
        body
      )}
      {dialog && (
        <FileDialogs
          {...file}
          resource={ref}
          open={dialog}
          edit={edit}
          onClose={() => setDialog(null)}
          onCloseFile={() => closePanelTab(threadId, tabId)}
        />
      )}
    </>
  );
}

function preferenceFor(path: string, kind: FileViewerProps['kind']) {
  if (kind === 'directory') return 'dir';
  return looksBinary(basename(path)) ? 'meta' : 'content';
}

function kindOf(doc: ResourceDoc | null): FileViewerProps['kind'] | null {
  if (!doc || doc.kind === 'unavailable') return null;
  return doc.kind === 'dir' ? 'directory' : 'file';
}

/** Corrects the tab if its path is a folder and not a file, or the other way round. */
function useCorrectedKind(
  { threadId, tabId, path, deviceId, kind }: FileViewerProps,
  resolvedKind: FileViewerProps['kind'],
) {
  useEffect(() => {
    if (resolvedKind === kind) return;
    const tab = selectSidePanelForThread(useStore.getState(), threadId).tabs.find(({ id }) => id === tabId);
    const content = tab?.content;
    if (content?.kind !== 'file' && content?.kind !== 'directory') return;
    if (content.path !== path || (content.deviceId ?? null) !== deviceId) return;
    useStore.getState().replaceSidePanelTab(threadId, tabId, { ...content, kind: resolvedKind }, tab?.label ?? path);
  }, [threadId, tabId, path, deviceId, kind, resolvedKind]);
}
