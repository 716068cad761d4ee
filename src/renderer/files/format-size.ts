/*
 * Writes sizes in GB from 1024 ** 3 bytes up: 1.5 times that gives "1.5 GB".
 */
import { formatBytes } from '../store/composer/attachment-display';

const GIGABYTE = 1024 ** 3;

export const formatSize = (bytes: number) =>
  bytes < GIGABYTE ? formatBytes(bytes) : `${(bytes / GIGABYTE).toFixed(1)} GB`;
