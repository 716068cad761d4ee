const DAY_MS = 86_400_000;

/** Shows how many days are left of a better plan on trial. Disappears when they are over. */
export function PromoBadge({ expiresAt, onClick }: { expiresAt: string; onClick(): void }) {
  const days = Math.ceil((Date.parse(expiresAt) - Date.now()) / DAY_MS);
  if (!(days > 0)) return null;
  return (
    <button
      type="button"
      onClick={onClick}
      className="rounded-large border-line-faint bg-surface-page duration-hover hover:border-line mt-1 block w-full border px-2.5 py-2 text-left transition-colors"
    >
      <span className="text-small text-highlight block truncate">Free month of Max, on us</span>
      <span className="text-small text-faint block truncate">
        {days === 1 ? 'Your trial ends today' : `${days} more days until your trial ends`}
      </span>
    </button>
  );
}
