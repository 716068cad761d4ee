import type { PendingPrompt } from '@vorn/client-core/prompts/pending-prompt';
import { findThreadById } from '@vorn/client-core/threads/thread-selectors';
import { basename, isAbsolutePath, joinPath, splitPathSegments } from '@vorn/gateway-api/paths';
import { fsStat } from '@vorn/toolbox-protocol/files';
import { useEffect, useState } from 'react';
import { deviceHomeTarget, parentPath, resolveFileOpenTarget } from '../../store/files/file-targets';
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

/** Asks the devices where the paths of a prompt's calls lead. Returns those of a call that lead elsewhere. */
export function useLinkedPaths({ threadId, tools }: ToolApprovalPrompt): (call: Call) => LinkedPath[] {
  const [links, setLinks] = useState<ReadonlyMap<string, LinkedPath & { callId: string }>>(new Map());
  // biome-ignore lint/correctness/useExhaustiveDependencies: a prompt's calls never change
  useEffect(() => {
    let isOver = false;
    const places = tools.flatMap((call) => placesOf(storeView(), threadId, call));
    // One path at a time: while six requests are unanswered, the browser holds back others, like "Allow".
    const askDevice = async (device: string | null) => {
      for (const place of places) {
        if (isOver) return;
        if (place.deviceId !== device) continue;
        const path = await pathBehindLinks(place).catch(() => null); // as if it were no link
        const id = `${place.callId} ${place.argument} ${path}`;
        if (path !== null) setLinks((known) => new Map(known).set(id, { ...place, path }));
      }
    };
    for (const device of new Set(places.map(({ deviceId }) => deviceId))) void askDevice(device);
    return () => {
      isOver = true;
    };
  }, []);
  return (call) => [...links.values()].filter(({ callId }) => callId === call.tool_use_id);
}

/** A path that a call names, on one of the devices where it may run. */
interface Place extends LinkedPath {
  callId: string;
  deviceId: string | null;
  workdir: string;
  /** The call takes the path as it is, even if it is a link. */
  isLinkItself: boolean;
}

function placesOf(view: StoreView, threadId: string, call: Call): Place[] {
  const isJob = call.name === 'spawn_job'; // it carries out another tool
  const isLinkItself = (isJob ? call.args.tool : call.name) === 'delete_file';
  const args = isJob ? { ...call.args, ...callArgs(call) } : call.args;
  return PATH_ARGUMENTS.flatMap((argument) => {
    const paths = [args[argument]].flat().filter((path) => typeof path === 'string');
    const devices = devicesFor(view, threadId, args[`${argument}_device`] ?? args.device);
    return paths.flatMap((named) =>
      devices.map((device) => {
        const home = deviceHomeTarget(view, threadId, device ?? view.domain.currentDeviceId ?? '');
        const path = isAbsolutePath(named) ? named : joinPath(home.path, named);
        return { callId: call.tool_use_id, argument, deviceId: home.deviceId, workdir: home.path, path, isLinkItself };
      }),
    );
  });
}

/** Returns where links on the way lead; null if nowhere else. Every path in a folder has the links on the way there. */
async function pathBehindLinks({ deviceId, workdir, path, isLinkItself }: Place): Promise<string | null> {
  const names = namesIn(path);
  const folder = [workdir, '~'].find((one) => namesIn(one).every((name, index) => name === names[index]));
  const realFolder = folder === undefined ? '' : await realPath(deviceId, folder);
  const real = await realPath(deviceId, path, isLinkItself);
  if (real === null || realFolder === null) return null;
  const expected = [...namesIn(realFolder), ...names.slice(namesIn(folder ?? '').length)];
  return namesIn(real).join('/') === expected.join('/') ? null : real;
}

/** Returns the path without links. What doesn't exist is named by its folder; null if that doesn't exist either. */
async function realPath(deviceId: string | null, path: string, isLinkItself = false): Promise<string | null> {
  const found = !isLinkItself && (await fsStat(deviceId, { path }));
  if (found && found.variant === 'stat') return found.path;
  const folder = await fsStat(deviceId, { path: parentPath(path) ?? path });
  return folder.variant === 'stat' ? joinPath(folder.path, basename(path)) : null;
}

function namesIn(path: string): string[] {
  const names: string[] = [];
  for (const { name } of splitPathSegments(path)) {
    if (name === '..') names.pop();
    else if (name !== '.') names.push(name);
  }
  return names;
}

/** Returns the device of this slug. A call that names none may run on any device of the thread. */
function devicesFor(view: StoreView, threadId: string, slug: unknown): (string | null)[] {
  if (slug) return view.domain.devices.filter((device) => device.slug === slug).map(({ deviceId }) => deviceId);
  const participants = findThreadById(view.domain, threadId)?.participants ?? [];
  return participants.length > 0
    ? participants.map(({ deviceId }) => deviceId)
    : [resolveFileOpenTarget(view, threadId, '.').deviceId];
}
