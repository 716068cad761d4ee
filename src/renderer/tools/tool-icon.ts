import type { ComponentType } from 'react';

/** Of the outline set, or drawn like it. */
export type ToolIcon = ComponentType<{ size?: number; strokeWidth?: number; className?: string }>;
