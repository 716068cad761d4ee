import type { VJob } from '@vorn/gateway-api/jobs';
import { firstText } from '../../tools/first-text';

/** The command that it runs. */
export const jobLabel = ({ inner }: VJob) => firstText(inner.args.command) ?? '';
