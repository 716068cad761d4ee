/*
 * Collects a server's name, address and way of signing in, checks them, and hands them to
 * `onConnectCustom`. Name and address are drafts in a store, which outlive the component and are
 * shared by whichever form is open next; the other fields are local and go when it unmounts. The
 * form closes itself after a success, and a failure keeps it open with the error. Since an answer
 * may come after the form was closed, the drafts are compared with what was sent before anything
 * is cleared.
 */
import type { ConnectResult } from '@vorn/client-core/integrations/integrations-slice';
import type { CatalogEntry, CustomServerInput } from '@vorn/gateway-api/integrations';
import { useEffect, useRef, useState } from 'react';
import { Button } from '../../components/ui/controls/button';
import { TextField } from '../../components/ui/controls/text-field';
import { DialogButtons } from '../../components/ui/dialogs/dialog-buttons';
import { Modal } from '../../components/ui/dialogs/modal';
import { modHotkey } from '../../keys/mod-hotkey';
import { draftText, useDraftText } from '../../store/unsaved-texts/draft-text';

type AuthMode = CatalogEntry['authMode'];

/**
 * `onConnectCustom` should resolve for a failure too, with `ok` false and the error to show,
 * because the form leaves its busy state only once the promise has resolved.
 */
interface AddServerFormProps {
  onConnectCustom(input: CustomServerInput, authMode: AuthMode): Promise<ConnectResult>;
  onClose(): void;
}

/** A form with which the user adds an MCP server. Only a stray click beside it leaves name and address there. */
export function AddServerForm({ onConnectCustom, onClose }: AddServerFormProps) {
  const [name, setName] = useDraftText('serverName:');
  const [url, setUrl] = useDraftText('serverUrl:');
  const [authMode, setAuthMode] = useState<AuthMode>('oauth');
  // Kept out of the drafts, so a key is gone once the form unmounts. It does survive a switch to
  // OAuth and back.
  const [apiKey, setApiKey] = useState('');
  const [error, setError] = useState<string | null>(null);
  const [isSubmitting, setIsSubmitting] = useState(false);
  const nameField = useRef<HTMLInputElement>(null);
  useEffect(() => nameField.current?.focus(), []);

  // Ends the form for good: Cancel, Escape and a successful attempt come through here. The drafts
  // must be emptied, or the next form would open with this server's name and address.
  const close = () => {
    setName('');
    setUrl('');
    onClose();
  };
  const submit = async () => {
    // The dialog's confirm key calls this as well as the button, so a busy button alone wouldn't
    // prevent a second attempt.
    if (isSubmitting) return;
    const problem = problemOf(name, url);
    // Also removes the message of an earlier attempt, as `problem` is null for valid input.
    setError(problem);
    if (problem) return;
    setIsSubmitting(true);
    // A key typed before switching to OAuth is still in the state, so it is replaced by an empty
    // one here.
    const result = await onConnectCustom(serverInput(name, url, authMode === 'oauth' ? '' : apiKey.trim()), authMode);
    setIsSubmitting(false);
    if (!result.ok) return setError(result.error);
    // The form may have been closed meanwhile, and opened again for another server.
    if (draftText('serverName:') === name && draftText('serverUrl:') === url) close();
  };

  // `onClose` goes to the dialog directly and keeps the drafts, whereas `onCancel` goes through
  // `close` and empties them. Swapping the two would lose the text at a stray click.
  return (
    <Modal title="Add MCP server" onClose={onClose} onCancel={close} onConfirm={submit}>
      <p className="text-normal text-dim pt-1.5">Connect to any MCP server by URL.</p>
      <div className="flex flex-col gap-4 pt-4">
        <TextField
          ref={nameField}
          label="Name"
          placeholder="github"
          value={name}
          readOnly={isSubmitting}
          onChange={(event) => setName(event.target.value)}
        />
        <TextField
          label="URL"
          placeholder="https://mcp.example.com/mcp"
          value={url}
          readOnly={isSubmitting}
          onChange={(event) => setUrl(event.target.value)}
        />
        <fieldset disabled={isSubmitting}>
          <legend className="text-medium text-primary mb-1.5">Authentication</legend>
          <div className="flex gap-2">
            <AuthModeChip label="OAuth" selected={authMode === 'oauth'} onClick={() => setAuthMode('oauth')} />
            <AuthModeChip
              label="API key"
              selected={authMode === 'static_headers'}
              onClick={() => setAuthMode('static_headers')}
            />
          </div>
        </fieldset>
        {authMode === 'oauth' ? (
          <p className="text-normal text-dim">
            We'll open your browser to sign in with the provider. The token never touches this form, and nothing is
            saved until you finish signing in.
          </p>
        ) : (
          <div>
            <TextField
              type="password"
              autoComplete="off"
              label="API key"
              placeholder="sk-… or your token"
              value={apiKey}
              readOnly={isSubmitting}
              onChange={(event) => setApiKey(event.target.value)}
            />
            <p className="text-small text-dim pt-1.5">
              Sent as{' '}
              <code className="bg-surface-active rounded-small px-1 py-0.5 font-mono">
                Authorization: Bearer &lt;key&gt;
              </code>
              .
            </p>
          </div>
        )}
        {error && (
          <p ref={showWhole} role="alert" className="text-normal text-error-ink wrap-anywhere">
            {error}
          </p>
        )}
      </div>
      <DialogButtons>
        <Button hotkey="esc" disabled={isSubmitting} onClick={close}>
          Cancel
        </Button>
        <Button variant="primary" hotkey={modHotkey('Enter')} busy={isSubmitting} busyLabel="Working…" onClick={submit}>
          {authMode === 'oauth' ? 'Connect' : 'Save'}
        </Button>
      </DialogButtons>
    </Modal>
  );
}

/** Scrolls to a message that appears below the dialog's edge. */
const showWhole = (message: HTMLElement | null) => message?.scrollIntoView({ block: 'nearest' });

interface AuthModeChipProps {
  label: string;
  selected: boolean;
  onClick(): void;
}

/**
 * Takes no `disabled` of its own: the fieldset around the chips disables them during an attempt,
 * and the styles follow from that. The choice is told to screen readers by `aria-pressed`.
 */
const AuthModeChip = ({ label, selected, onClick }: AuthModeChipProps) => (
  <button
    type="button"
    aria-pressed={selected}
    onClick={onClick}
    className={`h-row text-normal duration-hover rounded-full border px-3.5 transition-colors disabled:opacity-50 ${
      selected
        ? 'border-line-strong bg-surface-active text-highlight'
        : 'border-line text-muted enabled:hover:border-line-strong enabled:hover:text-highlight'
    }`}
  >
    {label}
  </button>
);

function problemOf(name: string, url: string): string | null {
  if (!name.trim()) return 'Name is required.';
  return /^https?:\/\//.test(url.trim()) ? null : 'URL must start with http:// or https://.';
}

/**
 * Expects input that `problemOf` has accepted. The typed name goes along twice, as an identifier
 * and unchanged but trimmed as the description.
 */
function serverInput(name: string, url: string, key: string): CustomServerInput {
  const displayName = name.trim();
  // The `+` turns a whole run of other characters into a single dash, so "Acme MCP (prod)" becomes
  // "acme-mcp-prod-". Digits, underscores and dashes stay.
  const server = {
    name: displayName.toLowerCase().replace(/[^a-z0-9_-]+/g, '-'),
    url: url.trim(),
    description: displayName,
  };
  // Without a key there is no header at all, rather than a "Bearer" with nothing behind it. This
  // holds for OAuth and for a key field left blank.
  if (!key) return server;
  // A header's value isn't secret by itself: its name has to be listed in `secret_headers` as
  // well.
  return { ...server, headers: { Authorization: `Bearer ${key}` }, secret_headers: ['Authorization'] };
}
