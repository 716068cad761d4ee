import { buildParts } from '../../scripts/build.mjs';

/** Once for all: tests that start side by side would build over each other. */
export const setup = () => buildParts();
