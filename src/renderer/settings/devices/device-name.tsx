import { Pencil } from 'lucide-react';
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { TitleField } from '../../components/ui/controls/title-field';
import { useStore } from '../../store/app-store';
import { vornStore } from '../../store/session/running-session';
import { saveTitle, titleDraft } from '../../store/unsaved-texts/draft-text';
import { useChosen } from './use-chosen';

/**
 * The device's name, which a click makes editable. If a new name could not be saved, it is still in the field when that
 * opens again.
 */
export function DeviceName({ deviceId, name: stored }: { deviceId: string; name: string }) {
  const isEditing = useStore((state) => state.editingDevice === deviceId);
  const { setEditingDevice } = useStore.getState();
  const button = useRef<HTMLButtonElement>(null);
  const [name, rename] = useChosen(stored, (text) => vornStore().getState().updateDeviceName(deviceId, text));
  const place = `deviceName:${deviceId}` as const;

  const endRename = (text: string | null, isByKeys: boolean) => {
    flushSync(() => setEditingDevice(null));
    if (isByKeys) button.current?.focus(); // before the next key press arrives
    const typed = text?.trim();
    void saveTitle(place, typed === name ? undefined : typed, rename);
  };
  if (isEditing) {
    return (
      <div className="text-medium relative -mx-2 -my-0.5 h-6 max-w-100">
        <TitleField aria-label="Device name" title={name} {...titleDraft(place)} onEnd={endRename} />
      </div>
    );
  }
  return (
    <button
      ref={button}
      type="button"
      aria-label={`Rename ${name}`}
      onClick={() => setEditingDevice(deviceId)}
      className="group text-medium text-highlight rounded-small relative flex max-w-full items-center"
    >
      <span className="faded-line">{name}</span>
      <Pencil
        size={12}
        className="text-dim -ml-1.5 shrink-0 opacity-0 group-hover:opacity-100 group-focus-visible:opacity-100"
      />
    </button>
  );
}
