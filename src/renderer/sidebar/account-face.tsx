interface AccountFaceProps {
  name: string | null | undefined;
  plan: string | null | undefined;
  /** A URL that an `img` can show as it is. */
  picture: string | null;
}

/** A person's picture, name and plan. Without a picture, the initial of their name takes its place. */
export function AccountFace({ name, plan, picture }: AccountFaceProps) {
  return (
    <>
      {picture ? (
        <img src={picture} alt="" draggable={false} className="size-7 shrink-0 rounded-full object-cover" />
      ) : (
        <span
          aria-hidden="true"
          className="bg-surface-active text-highlight text-small flex size-7 shrink-0 items-center justify-center rounded-full font-medium"
        >
          {name ? capitalised(name, 1) : '?'}
        </span>
      )}
      <span className="min-w-0">
        <span className="text-normal text-highlight block truncate leading-4">{name || 'User'}</span>
        <span className="text-small text-faint block h-4 truncate leading-4">
          {plan && `${capitalised(plan)} Plan`}
        </span>
      </span>
    </>
  );
}

/** Returns the text, or its first `length` letters, with a capital first letter. An emoji counts as one letter. */
function capitalised(text: string, length?: number): string {
  const [first = '', ...rest] = text;
  return [first.toUpperCase(), ...rest].slice(0, length).join('');
}
