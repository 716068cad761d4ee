/*
 * Shows the add-server form in the gallery with one button for each prepared answer. The button's
 * name is the key in ANSWERS, and submitting the form resolves to that entry after a delay,
 * without a gateway.
 */
import { useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { Line } from '../../gallery/line';
import { AddServerForm } from './add-server-form';

export const title = 'A server of one’s own';

const ANSWERS = {
  'Add a server': { ok: true, authorizeUrl: null, error: null },
  'Add one in vain': { ok: false, authorizeUrl: null, error: "The gateway can't be reached." },
};
/**
 * For this long the form stays busy, with its fields read-only.
 */
const ANSWER_MS = 1500;

export default function AddServerSamples() {
  const [opened, setOpened] = useState<keyof typeof ANSWERS | null>(null);
  return (
    <Line>
      {(Object.keys(ANSWERS) as (keyof typeof ANSWERS)[]).map((name) => (
        <Button key={name} onClick={() => setOpened(name)}>
          {name}
        </Button>
      ))}
      {opened && (
        <AddServerForm
          onConnectCustom={() => new Promise((answer) => setTimeout(answer, ANSWER_MS, ANSWERS[opened]))}
          onClose={() => setOpened(null)}
        />
      )}
    </Line>
  );
}
