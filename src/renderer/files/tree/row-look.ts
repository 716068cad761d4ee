/** The height of a row with ROW_LOOK. */
export const ROW_PX = 30;

/** The classes of a row in any tree of files. */
export const ROW_LOOK = 'h-tree-row rounded-medium text-normal flex w-full items-center gap-1.5 px-2 text-left';
