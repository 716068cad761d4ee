/** As high as ROW_LOOK makes a row. */
export const ROW_PX = 30;

/** Of a row in any tree of files. */
export const ROW_LOOK = 'h-tree-row rounded-medium text-normal flex w-full items-center gap-1.5 px-2 text-left';
