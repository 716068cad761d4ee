import { type KeyboardEvent, type Ref, useEffect, useId, useImperativeHandle, useMemo, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { useMenuClose } from '../../components/ui/menus/menu-close';
import { MenuDivider } from '../../components/ui/menus/menu-rows';
import { MenuSearch } from '../../components/ui/menus/menu-search';
import { fileStore } from '../../store/files/file-store';
import type { EntryKind } from '../../store/files/outcomes';
import { fileRef, refKey } from '../../store/files/resource-ref';
import { compareEntriesHiddenLast, TreeController, useTreeRows } from '../../store/files/tree-controller';
import { readableName } from '../readable-name';
import { knownHits, type PathOption, searchLines, treeLines, typedOption } from './path-options';
import { PickerList } from './picker-list';
import { useTreeSearch } from './use-tree-search';

/** Returns whether the picker acted on the key. */
export type PickerKeyHandler = (key: 'ArrowDown' | 'ArrowUp' | 'Tab' | 'Enter') => boolean;

interface PathPickerProps {
  /** Null for this machine. */
  deviceId: string | null;
  /** The folder that is shown and searched. */
  rootPath: string;
  /** The entry on the top level that is open now. */
  currentName?: string;
  directoriesOnly?: boolean;
  /** The list has its full height from the start, for a menu that opens above its trigger. */
  isTall?: boolean;
  onOpen(path: string, kind: EntryKind): void;
  /** What to search for. Without it, the picker has a search field of its own. */
  query?: string;
  /** For a host whose own text field completes paths. Gets the highlighted entry, relative to the root. */
  onPropose?(rel: string): void;
  onComplete?(rel: string, kind: EntryKind): void;
  /** Enter had to wait for the search, which found nothing to open. */
  onNothingToOpen?(): void;
  keyRef?: Ref<PickerKeyHandler>;
}

/** A folder of any device as a tree, in which people look for a file or folder to open. */
export function PathPicker({
  deviceId,
  rootPath,
  currentName,
  directoriesOnly = false,
  isTall = false,
  onOpen,
  query: hostQuery,
  onPropose,
  onComplete,
  onNothingToOpen,
  keyRef,
}: PathPickerProps) {
  const isControlled = onPropose !== undefined;
  const [ownQuery, setOwnQuery] = useState('');
  const query = hostQuery ?? ownQuery;
  const isSearching = query.trim() !== '';

  const root = useMemo(() => fileRef(deviceId, rootPath), [deviceId, rootPath]);
  // A controller of its own: folders that are opened here stay closed in the side panel's tree.
  const controller = useMemo(() => new TreeController(fileStore(), root, compareEntriesHiddenLast), [root]);
  const rows = useTreeRows(controller);
  const { search, retry } = useTreeSearch(root, query);
  const lines = useMemo(() => {
    if (!isSearching) return treeLines(rootPath, rows);
    const hits = search.type === 'done' ? search.hits : knownHits(query, rows);
    const typed = isControlled ? null : typedOption(rootPath, query, directoriesOnly);
    return searchLines({ rootPath, hits, search, typed });
  }, [isSearching, isControlled, rootPath, rows, search, query, directoriesOnly]);
  const options = useMemo(() => lines.flatMap((line) => (line.type === 'option' ? [line.option] : [])), [lines]);

  const isChoosable = ({ kind }: PathOption) => kind !== 'other' && !(directoriesOnly && kind === 'file');
  const findDefault = () =>
    options.findIndex((option) => {
      if (!isSearching) return option.depth === 0 && option.name === currentName;
      return option.isTyped || (option.rel === query.trim() && isChoosable(option));
    });

  // The highlight stays on its entry when others come in above it.
  const subject = `${refKey(root)}\0${query.trim()}`;
  const [highlight, setHighlight] = useState({ subject, rel: '' });
  const known = highlight.subject === subject ? options.findIndex(({ rel }) => rel === highlight.rel) : -1;
  const activeIndex = known >= 0 ? known : Math.max(findDefault(), 0);
  const active = options[activeIndex];
  if (active && known < 0) setHighlight({ subject, rel: active.rel });

  const closeMenu = useMenuClose();
  const open = (option: PathOption | undefined) => {
    if (!option || !isChoosable(option)) return false;
    onOpen(option.path, option.kind);
    closeMenu?.();
    return true;
  };
  const select = (option: PathOption | undefined) => {
    if (!option) return;
    setHighlight({ subject, rel: option.rel });
    if (isChoosable(option)) onPropose?.(option.rel);
  };

  /** The subject for which Enter was pressed before anything was found. */
  const [awaited, setAwaited] = useState<string | null>(null);
  const isUnsettled = isSearching && (search.type === 'idle' || search.type === 'searching');
  const openOrWait = () => {
    if (open(active)) return true;
    if (options.length > 0 || !isUnsettled) return false;
    setAwaited(subject);
    return true;
  };
  const isDue = awaited === subject && (options.length > 0 || !isUnsettled);
  useEffect(() => {
    if (!isDue) return;
    setAwaited(null);
    if (!open(active)) onNothingToOpen?.();
  });

  useImperativeHandle(
    keyRef,
    (): PickerKeyHandler => (key) => {
      if (key === 'ArrowDown') select(options[activeIndex + 1]);
      else if (key === 'ArrowUp') select(options[activeIndex - 1]);
      else if (key === 'Enter') return openOrWait();
      else if (active && isChoosable(active) && onComplete) onComplete(active.rel, active.kind);
      else return false;
      return true;
    },
  );

  const onKeyDown = (event: KeyboardEvent) => {
    if (event.nativeEvent.isComposing || event.ctrlKey || event.metaKey || event.altKey) return;
    const { treePath, expanded, kind } = active ?? {};
    const isFolder = treePath !== undefined && kind === 'directory';
    if (event.key === 'ArrowDown') select(options[activeIndex + 1]);
    else if (event.key === 'ArrowUp') select(options[activeIndex - 1]);
    else if (event.key === 'Enter') openOrWait();
    else if (event.key === 'ArrowRight' && isFolder && !expanded) controller.toggle(treePath);
    else if (event.key === 'ArrowLeft' && isFolder && expanded) controller.toggle(treePath);
    else if (event.key === 'ArrowLeft' && treePath?.includes('/')) {
      const parent = treePath.slice(0, treePath.lastIndexOf('/'));
      select(options.find((option) => option.treePath === parent));
    } else return;
    event.preventDefault();
  };

  const listId = useId();
  const toggle = ({ treePath }: PathOption) => treePath !== undefined && controller.toggle(treePath);
  return (
    <div className="flex max-h-96 min-h-0 flex-col">
      {!isControlled && (
        <MenuSearch
          value={ownQuery}
          onChange={setOwnQuery}
          placeholder="Search files…"
          aria-label="Search files by name"
          role="combobox"
          aria-expanded={true}
          aria-controls={listId}
          aria-activedescendant={active && `${listId}-${activeIndex}`}
          spellCheck={false}
          autoComplete="off"
          onKeyDown={onKeyDown}
        />
      )}
      <PickerList
        id={listId}
        label={isSearching ? 'Search results' : 'Folder tree'}
        lines={lines}
        subject={subject}
        active={active}
        currentName={currentName}
        isTall={isTall}
        controller={controller}
        retrySearch={retry}
        isChoosable={isChoosable}
        onClick={(option, isOnFold) => {
          const isTreeFolder = option.treePath !== undefined && option.kind === 'directory';
          if (isControlled && !isOnFold) return select(option);
          if (!isTreeFolder) return void open(option);
          if (!isControlled) select(option);
          toggle(option);
        }}
        onDoubleClick={isControlled ? (option, isOnFold) => !isOnFold && open(option) : undefined}
      />
      {!isControlled && (
        <>
          <MenuDivider />
          <div className="text-normal text-muted flex shrink-0 items-center gap-2 pl-2">
            <span className="faded-line flex-1 whitespace-pre">{active && readableName(active.name)}</span>
            <Button
              variant="primary"
              aria-label={active ? `Open ${readableName(active.name)}` : 'Open'}
              disabled={!active || !isChoosable(active)}
              onClick={() => open(active)}
            >
              Open
            </Button>
          </div>
        </>
      )}
    </div>
  );
}
