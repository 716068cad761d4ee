import type { ComponentType } from 'react';

/** An icon of the outline set, or one that is drawn like it. */
export type ToolIcon = ComponentType<{ size?: number; strokeWidth?: number; className?: string }>;
