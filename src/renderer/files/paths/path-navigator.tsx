import { basename, isAbsolutePath, splitPathSegments } from '@vorn/gateway-api/paths';
import { fsStat } from '@vorn/toolbox-protocol/files';
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react';
import { asOneClick } from '../../components/ui/clicks/double-clicks';
import { useStore } from '../../store/app-store';
import { deviceOrHere } from '../../store/devices/this-machine';
import type { EntryKind } from '../../store/files/outcomes';
import { goOnInHeader } from '../keep-focus-in-header';
import { readableName } from '../readable-name';
import { DeviceSwitch } from './device-switch';
import { PathInput } from './path-input';
import { PathMenu } from './path-menu';
import { PathPicker, type PickerKeyHandler } from './path-picker';
import { SeparatorPicker } from './separator-picker';
import { confineToHome, NO_EDIT, type PathEdit, readEdit, typedPath } from './typed-path';

interface PathTarget {
  path: string;
  kind: 'file' | 'directory';
  /** Null for this machine. */
  deviceId: string | null;
}

interface PathNavigatorProps {
  /** The thread whose side panel holds the navigator. Without it, people can't switch to another device. */
  threadId?: string;
  /** The tab that shows what is opened, unless `onNavigate` is given. */
  tabId?: string;
  path: string;
  /** Null for this machine. */
  deviceId: string | null;
  kind: 'file' | 'directory';
  /** There is nothing at the path any more. */
  missing?: boolean;
  directoriesOnly?: boolean;
  /** Nothing outside this folder can be reached, and paths begin with "~". */
  homePath?: string;
  onNavigate?(target: PathTarget): void;
}

/**
 * The path of a file or folder. A click on a name goes there, one on "/" lists what lies beside the next name, and
 * another path can be typed.
 */
export function PathNavigator({
  threadId,
  tabId,
  path,
  deviceId: givenDevice,
  kind,
  missing = false,
  directoriesOnly = false,
  homePath,
  onNavigate,
}: PathNavigatorProps) {
  const deviceId = deviceOrHere(givenDevice);
  const bar = useRef<HTMLDivElement>(null);
  const input = useRef<HTMLInputElement>(null);
  const pickerKeys = useRef<PickerKeyHandler>(null);
  const [isOpen, setIsOpen] = useState(false);
  const [edit, setEdit] = useState(NO_EDIT);
  const change = (changed: Partial<PathEdit>) => {
    setEdit({ ...NO_EDIT, trim: edit.trim, typed: edit.typed, ...changed });
    setIsOpen(true);
  };

  const place = `${deviceId}\0${path}`;
  const [shownPlace, setShownPlace] = useState(place);
  if (place !== shownPlace) {
    setShownPlace(place);
    setIsOpen(false);
    setEdit(NO_EDIT);
  }

  const read = readEdit(path, kind, edit);
  const { segments, shown, isFileReplaced, isRootCleared, root, base, leaf, typedRoot } = read;
  const { trim, typed, proposal, isAllSelected } = edit;

  const close = () => {
    setIsOpen(false);
    setEdit(NO_EDIT);
  };
  const endEdit = () => {
    close();
    input.current?.blur();
  };

  const navigate = (target: PathTarget) => {
    const confined = homePath === undefined ? target.path : confineToHome(target.path, homePath);
    if (confined === null) return;
    const reached = { ...target, path: confined };
    if (onNavigate) return goOnInHeader(() => onNavigate(reached));
    if (threadId === undefined || tabId === undefined) return;
    const content = {
      kind: reached.kind,
      path: confined,
      ...(reached.deviceId !== null && { deviceId: reached.deviceId }),
    };
    const { navigateSidePanelTab } = useStore.getState();
    goOnInHeader(() => navigateSidePanelTab(threadId, tabId, content, basename(confined) || confined));
  };
  const openEntry = (entry: string, entryKind: EntryKind) => {
    if (entryKind !== 'other') navigate({ path: entry, kind: entryKind, deviceId });
  };

  /** Changes when the user moves on, so that an answer that comes too late is ignored. */
  const commits = useRef(0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a change of these means that the user has moved on
  useLayoutEffect(
    () => () => {
      commits.current++;
    },
    [isOpen, edit, place],
  );
  const commitLiteral = async (text: string) => {
    const wanted = text.trim();
    if (!wanted || wanted === path) return endEdit();
    const target = typedPath(root, wanted);
    if (homePath !== undefined && confineToHome(target, homePath) === null) return input.current?.select();
    const commit = ++commits.current;
    const { addToast, notifyError } = useStore.getState();
    try {
      const found = await fsStat(deviceId, { path: target });
      if (commit !== commits.current) return;
      if (found.variant === 'not_found') {
        addToast({ type: 'error', title: 'Path not found', description: readableName(target) });
        return;
      }
      const isFolder = directoriesOnly || found.fileType === 'directory';
      navigate({ path: target, kind: isFolder ? 'directory' : 'file', deviceId });
      endEdit();
    } catch (error) {
      if (commit === commits.current) notifyError('pathOpen', error, 'Could not open the path');
    }
  };

  const pressEnter = () => {
    if (isAllSelected) return endEdit();
    if (!typed && proposal === null && trim > 0) {
      navigate({ path: root, kind: 'directory', deviceId });
      return endEdit();
    }
    const isLiteral = proposal === null && (typed.endsWith('/') || edit.isPasted);
    if (isLiteral || !pickerKeys.current?.('Enter')) void commitLiteral(proposal === null ? typed : base + proposal);
  };

  // In a form, the navigator looks like the other fields.
  const look =
    threadId === undefined
      ? 'border-line has-[input:focus]:outline-accent has-[input:focus]:outline-2 has-[input:focus]:outline-offset-1 pl-2.5'
      : isOpen
        ? 'border-line-strong bg-surface-raised'
        : 'hover:bg-surface-hover border-transparent';
  return (
    <div
      ref={bar}
      className={`text-normal text-muted rounded-large duration-hover h-row flex min-w-0 flex-1 items-center border pr-2 transition-colors @max-[320px]:pr-1 ${look}`}
    >
      {threadId !== undefined && (
        <DeviceSwitch {...{ threadId, deviceId }} onSwitch={(folder) => navigate({ kind: 'directory', ...folder })} />
      )}
      {!isAllSelected && (
        <Strip end={`${place}\0${shown.length}\0${base}`}>
          {!isAbsolutePath(base) && (
            <>
              {shown.map(({ name, path: to }, index) => (
                <span key={to} className="flex shrink-0 items-center">
                  {(index > 0 || /^[/\\]/.test(path)) && (
                    <SeparatorPicker
                      deviceId={deviceId}
                      rootPath={shown[index - 1]?.path ?? '/'}
                      currentName={name}
                      directoriesOnly={directoriesOnly}
                      onOpen={openEntry}
                    />
                  )}
                  {index === segments.length - 1 ? (
                    <span
                      aria-current="location"
                      className={`font-medium whitespace-pre ${missing ? 'text-error-ink line-through' : 'text-highlight'}`}
                    >
                      {readableName(name)}
                    </span>
                  ) : (
                    <button
                      type="button"
                      onClick={asOneClick(() => openEntry(to, 'directory'))}
                      className="hover:text-highlight whitespace-pre -outline-offset-2"
                    >
                      {readableName(name)}
                    </button>
                  )}
                </span>
              ))}
              {(kind === 'directory' || trim > 0 || isFileReplaced) && !isRootCleared && <Slash />}
            </>
          )}
          {base && (
            // biome-ignore lint/a11y/noStaticElementInteractions: a press on the typed folders focuses the field
            <span
              className="text-highlight flex shrink-0 items-center whitespace-pre"
              onMouseDown={(event) => {
                event.preventDefault();
                input.current?.focus();
              }}
            >
              {base.startsWith('/') && <Slash />}
              {splitPathSegments(base).map(({ name, path: to }) => (
                <span key={to} className="flex">
                  {readableName(name)}
                  <Slash />
                </span>
              ))}
            </span>
          )}
        </Strip>
      )}
      <PathInput
        {...{ input, path, edit, isOpen, pickerKeys }}
        read={read}
        onChange={change}
        onOpen={() => setIsOpen(true)}
        onEnter={pressEnter}
        onEnd={endEdit}
        onLeave={close}
      />
      {isOpen && (
        <PathMenu bar={bar} input={input} close={endEdit}>
          {(side) => (
            <PathPicker
              deviceId={deviceId}
              rootPath={typedRoot}
              query={leaf}
              directoriesOnly={directoriesOnly}
              isTall={side === 'above'}
              onOpen={openEntry}
              onPropose={(rel) => change({ proposal: rel, isPasted: edit.isPasted })}
              onComplete={(rel, entryKind) => change({ typed: `${base}${rel}${entryKind === 'directory' ? '/' : ''}` })}
              onNothingToOpen={() => void commitLiteral(typed)}
              keyRef={pickerKeys}
            />
          )}
        </PathMenu>
      )}
    </div>
  );
}

const Slash = () => <span className="text-faint w-4 shrink-0 text-center">/</span>;

interface StripProps {
  /** Names the path's end. When it changes, the strip scrolls to the end again. */
  end: string;
  children: ReactNode;
}

/** A strip that shows the end of a path that is too long for it. */
function Strip({ end, children }: StripProps) {
  const strip = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: scrolls again for each new end
  useLayoutEffect(() => {
    const { current: element } = strip;
    if (!element) return;
    const showEnd = () => {
      element.scrollLeft = element.scrollWidth;
    };
    showEnd();
    const sizes = new ResizeObserver(showEnd);
    sizes.observe(element);
    if (element.firstElementChild) sizes.observe(element.firstElementChild); // its font may load later
    return () => sizes.disconnect();
  }, [end]);
  return (
    <div
      ref={strip}
      data-hide-scrollbar=""
      className="scroll-mask-l flex min-w-0 shrink-1000 [scrollbar-width:none] overflow-x-auto @max-[320px]:[--scroll-mask-feather:12px]"
    >
      <div className="flex shrink-0 items-center">{children}</div>
    </div>
  );
}
