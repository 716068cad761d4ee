import { fsCopyVersions } from './fs-copy';
import { fsDeleteVersions } from './fs-delete';
import { fsEditVersions } from './fs-edit';
import { fsFetchVersions } from './fs-fetch';
import { fsGlobVersions } from './fs-glob';
import { fsGrepVersions } from './fs-grep';
import { fsListVersions } from './fs-list';
import { fsMkdirVersions } from './fs-mkdir';
import { fsReadVersions } from './fs-read';
import { fsRenameVersions } from './fs-rename';
import { fsSearchVersions } from './fs-search';
import { fsStatVersions } from './fs-stat';
import { fsStoreVersions } from './fs-store';
import { fsWriteVersions } from './fs-write';
import { gitCommitInfoVersions } from './git-commit-info';
import { gitDiffVersions } from './git-diff';
import { gitFetchVersions } from './git-fetch';
import { gitLogPageVersions } from './git-log-page';
import { gitPullVersions } from './git-pull';
import { gitPushVersions } from './git-push';
import { gitRefsVersions } from './git-refs';
import { gitShowFileVersions } from './git-show-file';
import { gitStateVersions } from './git-state';
import { gitWorkingTreeVersions } from './git-working-tree';
import { procBashVersions } from './proc-bash';
import type { OperationVersion } from './record-parts';
import { transferSyncVersions } from './transfer-sync';

/** All that a toolbox can be asked for, each with its versions from the oldest to the newest. */
export const catalogue: ReadonlyMap<string, readonly OperationVersion[]> = new Map([
  ['fs.copy', fsCopyVersions()],
  ['fs.delete', fsDeleteVersions()],
  ['fs.edit', fsEditVersions()],
  ['fs.fetch', fsFetchVersions()],
  ['fs.glob', fsGlobVersions()],
  ['fs.grep', fsGrepVersions()],
  ['fs.list', fsListVersions()],
  ['fs.mkdir', fsMkdirVersions()],
  ['fs.read', fsReadVersions()],
  ['fs.rename', fsRenameVersions()],
  ['fs.search', fsSearchVersions()],
  ['fs.stat', fsStatVersions()],
  ['fs.store', fsStoreVersions()],
  ['fs.write', fsWriteVersions()],
  ['git.commit_info', gitCommitInfoVersions()],
  ['git.diff', gitDiffVersions()],
  ['git.fetch', gitFetchVersions()],
  ['git.log_page', gitLogPageVersions()],
  ['git.pull', gitPullVersions()],
  ['git.push', gitPushVersions()],
  ['git.refs', gitRefsVersions()],
  ['git.show_file', gitShowFileVersions()],
  ['git.state', gitStateVersions()],
  ['git.working_tree', gitWorkingTreeVersions()],
  ['proc.bash', procBashVersions()],
  ['transfer.sync', transferSyncVersions()],
]);
