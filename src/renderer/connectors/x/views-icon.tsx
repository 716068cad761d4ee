/** A chart with four bars. */
export const ViewsIcon = ({ size }: { size: number }) => (
  <svg
    width={size}
    height={size}
    viewBox="0 0 24 24"
    stroke="currentColor"
    strokeWidth={2}
    strokeLinecap="round"
    aria-hidden="true"
  >
    <path d="M3.5 20v-6M9 20V4M15 20v-9M20.5 20V8" />
  </svg>
);
