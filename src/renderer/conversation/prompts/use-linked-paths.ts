import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { joinPath } from '@vorn/gateway-api/paths';
import { pathBehindLinks } from '@vorn/toolbox-protocol/files';
import { useEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useSettled } from '../../keys/settled';
import { deviceHomeTarget, resolveFileOpenTarget, resolveFileTargetForDevice } from '../../store/files/file-targets';
import { type StoreView, storeView } from '../../store/store-view';
import { callArgs } from '../../tools/connector-calls';

type ToolApprovalPrompt = Extract<PendingPrompt, { kind: 'tool_approval' }>;
type Call = ToolApprovalPrompt['tools'][number];

/** An argument of a call whose path leads elsewhere, through a symbolic link. */
export interface LinkedPath {
  argument: string;
  /** Where it leads. */
  path: string;
}

/** The arguments that name files and folders. */
const PATH_ARGUMENTS = ['path', 'file_path', 'files', 'directory', 'source', 'destination', 'cwd', 'workdir'];

/** No more paths than these are asked about. A call can name any number. */
const MOST_PATHS = 200;

/** How many questions are open at once. While six requests are unanswered, the browser holds back others, like "Allow". */
const OPEN_QUESTIONS = 4;

/** How long "Allow" waits for devices that don't answer. */
const PATIENCE_MS = 2000;

/** Asks the devices where the paths of a prompt's calls lead. */
export function useLinkedPaths({ threadId, promptId, tools }: ToolApprovalPrompt, isActive: boolean) {
  const [links, setLinks] = useState<ReadonlyMap<string, LinkedPath & { callId: string }>>(new Map());
  const waitingFor = useRef(0);
  const isInformed = useSettled(links);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a prompt's calls never change
  useEffect(() => {
    if (!isActive) return;
    const places = tools.flatMap((call) => placesOf(storeView(), threadId, call));
    const unasked = places.slice(0, MOST_PATHS).values();
    const askInTurn = async () => {
      for (const { callId, argument, deviceId, workdir, folder, name } of unasked) {
        if (storeView().domain.pendingPromptsByThread.get(threadId)?.promptId !== promptId) return;
        const real = await pathBehindLinks(deviceId, folder, workdir).catch(() => null); // as if it were no link
        if (real === null) continue;
        const path = name ? joinPath(real, name) : real;
        const id = `${callId} ${argument} ${path}`;
        if (links.has(id)) continue; // told before the user went elsewhere and came back
        flushSync(() => setLinks((known) => new Map(known).set(id, { callId, argument, path })));
      }
    };
    const answers = Promise.all(Array.from({ length: OPEN_QUESTIONS }, askInTurn));
    const patience = new Promise((end) => setTimeout(end, PATIENCE_MS));
    waitingFor.current++;
    void Promise.race([answers, patience]).then(() => waitingFor.current--);
  }, [promptId, isActive]);
  return {
    linksOf: (call: Call): LinkedPath[] => [...links.values()].filter(({ callId }) => callId === call.tool_use_id),
    /** False for a key press or click that came before the user could read where the paths lead. */
    isInformed,
    isWaiting: () => waitingFor.current > 0,
  };
}

/** Returns the paths that a call names. `name` is the last part of a path that is taken as it is, even if it is a link. */
function placesOf(view: StoreView, threadId: string, call: Call) {
  const callId = call.tool_use_id;
  const isJob = call.name === 'spawn_job'; // it carries out another tool
  const tool = isJob ? call.args.tool : call.name;
  const args = isJob ? { ...call.args, ...callArgs(call) } : call.args;
  return PATH_ARGUMENTS.flatMap((argument) => {
    const paths = [args[argument]].flat().filter((path) => typeof path === 'string');
    const devices = devicesFor(view, threadId, args[`${argument}_device`] ?? args.device);
    return paths.flatMap((path) => {
      const last = path.slice(Math.max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1);
      const name = tool === 'delete_file' && last !== '.' && last !== '..' ? last : '';
      const folder = path.slice(0, path.length - name.length) || '.';
      return devices.map((device) => {
        const { deviceId, path } = resolveFileTargetForDevice(view, threadId, device, folder);
        const { path: workdir } = deviceHomeTarget(view, threadId, device ?? view.domain.currentDeviceId ?? '');
        return { callId, argument, deviceId, workdir, folder: path, name };
      });
    });
  });
}

/** Returns the device of this slug. A call that names none may run on any device of the thread. */
function devicesFor(view: StoreView, threadId: string, slug: unknown): (string | null)[] {
  if (slug) return view.domain.devices.filter((device) => device.slug === slug).map(({ deviceId }) => deviceId);
  const participants = findThreadById(view.domain, threadId)?.participants ?? [];
  return participants.length > 0
    ? participants.map(({ deviceId }) => deviceId)
    : [resolveFileOpenTarget(view, threadId, '.').deviceId];
}
