import { spawn } from 'node:child_process';
import { accessSync, constants } from 'node:fs';
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { Emitter } from '../emitter';
import { takeInstance } from '../single-instance';
import type { Updater, UpdaterEvents } from '../updater';
import { downloadFiles } from './download-files';
import type { Installation } from './installation';
import { fetchManifest, isNewer, type UpdateManifest } from './manifest';

export interface UpdaterOptions {
  /** Null for an application that does not lie in a folder of its own. */
  installation: Installation | null;
  /** Of the key that signs updates, in PEM; empty when nobody signs any. */
  publicKey: string;
  /** What the application gets when it starts again. */
  restartArguments: string[];
}

/** Null for an application that cannot update itself. */
export function openUpdater({ installation, ...options }: UpdaterOptions): Updater | null {
  if (!installation || !options.publicKey) return null;
  try {
    installation.markRunning();
  } catch {
    // a user who may not write there has no updates either, as each check tells
  }
  return new FolderUpdater({ installation, ...options });
}

/** What a feed last offered. */
interface Offer {
  feedURL: string;
  version: string;
}

interface Feed {
  url: string;
  /** Fires when the application turns to another feed, or quits. */
  left: AbortSignal;
  leave(reason: string): void;
}

/** A check, and the download that it may lead to. */
interface Run {
  feed: Feed;
  available: Promise<boolean>;
  ended: Promise<void>;
}

/** Updates an application that lies in a folder of its own. */
class FolderUpdater extends Emitter<UpdaterEvents> implements Updater {
  readonly #options: UpdaterOptions & { installation: Installation };
  #feed = createFeed('');
  #run: Run | null = null;
  /** Complete, verified and from the present feed. */
  #downloadedVersion: string | null = null;
  #leaveFolder: (() => void) | null = null;

  constructor(options: UpdaterOptions & { installation: Installation }) {
    super();
    this.#options = options;
  }

  get version() {
    return this.#options.installation.version;
  }

  setFeedURL(url: string) {
    this.#feed.leave('Another feed was chosen');
    this.#feed = createFeed(url);
    this.#downloadedVersion = null;
  }

  checkForUpdates(): Promise<boolean> {
    const feed = this.#feed;
    if (this.#run?.feed === feed) return this.#run.available;
    const earlier = this.#run?.ended;
    const offer = this.#reportFailure(feed, async () => {
      await earlier; // it works in the same folder
      return this.#check(feed);
    });
    const ended = offer
      .then((manifest) => manifest && this.#reportFailure(feed, () => this.#download(manifest, feed)))
      .catch(() => {}) // it was reported, and the next check tries again
      .then(() => {
        if (this.#run === run) this.#run = null;
      });
    const run = { feed, available: offer.then((manifest) => manifest !== null), ended };
    this.#run = run;
    return run.available;
  }

  async installOnQuit() {
    this.#feed.leave('The application quits');
    const version = this.#downloadedVersion;
    try {
      if (version) {
        await this.#options.installation.install(version, this.#filesDir);
        await rm(this.#updateDir, { recursive: true, force: true });
      }
    } catch (error) {
      this.emit('error', `${version} was not installed: ${messageOf(error)}`);
    }
    this.#leaveFolder?.();
  }

  restartAfterExit() {
    const { installation, restartArguments } = this.#options;
    process.once('exit', () => {
      spawn(installation.launcher, restartArguments, { detached: true, stdio: 'inherit' }).unref();
    });
  }

  get #updateDir() {
    return join(this.#options.installation.dir, 'update');
  }

  get #filesDir() {
    return join(this.#updateDir, 'files');
  }

  async #check(feed: Feed): Promise<UpdateManifest | null> {
    feed.left.throwIfAborted();
    this.emit('checking');
    await this.#takeFolder();
    const manifest = await fetchManifest(feed.url, this.#options.publicKey, feed.left);
    const { version } = manifest;

    // Old manifests stay well signed: whoever can change the feed must not bring back a version with known faults.
    const last = await this.#lastOffer();
    if (last?.feedURL === feed.url && isNewer(last.version, version)) {
      throw new Error(`The feed offers ${version} after ${last.version}`);
    }
    if (!isNewer(version, await this.#options.installation.currentVersion())) {
      await rm(this.#updateDir, { recursive: true, force: true });
      this.emit('notAvailable');
      return null;
    }
    this.emit('available', version);
    return manifest;
  }

  async #download({ version, files, filesURL }: UpdateManifest, feed: Feed) {
    if (version !== this.#downloadedVersion) {
      this.#downloadedVersion = null;
      await mkdir(this.#updateDir, { recursive: true });
      await writeFile(this.#offerFile, JSON.stringify({ feedURL: feed.url, version } satisfies Offer));
      await downloadFiles({
        files,
        filesURL: new URL(filesURL, feed.url),
        into: this.#filesDir,
        runningDir: this.#options.installation.versionDir,
        signal: feed.left,
        onProgress: (percent) => this.emit('progress', percent),
      }).catch(async (error) => {
        if (error.code !== 'ENOSPC') throw error; // what has arrived serves the next try
        await rm(this.#filesDir, { recursive: true, force: true });
        throw new Error(`There is no room on the disk for ${version}`);
      });
      this.#downloadedVersion = version;
    }
    this.emit('downloaded', version);
  }

  get #offerFile() {
    return join(this.#updateDir, 'offer.json');
  }

  async #lastOffer(): Promise<Offer | null> {
    try {
      return JSON.parse(await readFile(this.#offerFile, 'utf8'));
    } catch {
      return null; // none yet, or it was cut off
    }
  }

  /** One process alone changes the folder; it also removes what the versions before have left. */
  async #takeFolder() {
    if (this.#leaveFolder) return;
    const { installation } = this.#options;
    try {
      accessSync(installation.dir, constants.W_OK);
    } catch {
      throw new Error(`This user may not change ${installation.dir}, where the application lies`);
    }
    this.#leaveFolder = await takeInstance(installation.dir, { argv: [], cwd: '' }, () => {});
    if (!this.#leaveFolder) throw new Error('Another running application looks after this folder already');
    await installation.removeOldVersions();
  }

  async #reportFailure<T>(feed: Feed, work: () => Promise<T>): Promise<T> {
    try {
      return await work();
    } catch (error) {
      if (!feed.left.aborted) this.emit('error', messageOf(error));
      throw error;
    }
  }
}

function createFeed(url: string): Feed {
  const controller = new AbortController();
  return { url, left: controller.signal, leave: (reason) => controller.abort(new Error(reason)) };
}

function messageOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  // What `fetch` throws says why in its cause alone.
  return error.cause instanceof Error ? `${error.message}: ${error.cause.message}` : error.message;
}
