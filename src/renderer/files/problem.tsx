/** What keeps the user from what they asked for. */
export function Problem({ text }: { text: string | null }) {
  return (
    text && (
      <p role="alert" className="text-error-ink">
        {text}
      </p>
    )
  );
}
