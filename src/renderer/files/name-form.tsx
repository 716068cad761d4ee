import { Button } from '../components/ui/controls/button';
import { TextField } from '../components/ui/controls/text-field';

interface NameFormProps {
  label: string;
  name: string;
  onType: (name: string) => void;
  /** The words on its button. */
  action: string;
  onSubmit: () => unknown;
}

/** A path or name, and what is done with it. */
export function NameForm({ label, name, onType, action, onSubmit }: NameFormProps) {
  return (
    <form
      className="flex items-center gap-2"
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      <TextField aria-label={label} value={name} onChange={(event) => onType(event.target.value)} />
      <Button type="submit">{action}</Button>
    </form>
  );
}
