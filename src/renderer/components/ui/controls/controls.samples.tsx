import { Archive, RefreshCw, Settings, Sparkles, Trash2, Zap } from 'lucide-react';
import { useState } from 'react';
import { Line } from '../../../gallery/line';
import { Tooltip } from '../hover-details/tooltip';
import { Button } from './button';
import { Checkbox } from './checkbox';
import { IconButton } from './icon-button';
import { KeyChip } from './key-chip';
import { Meter } from './meter';
import { MonoPill } from './mono-pill';
import { SendButton } from './send-button';
import { Spinner } from './spinner';
import { SearchInput, TextArea, TextField } from './text-field';
import { Toggle } from './toggle';

export const title = 'Buttons and fields';

export default function ControlSamples() {
  const [isBusy, setIsBusy] = useState(true);
  const [search, setSearch] = useState('notif');
  return (
    <>
      <Line label="rest">
        <Button>Manage</Button>
        <Button variant="primary">Allow</Button>
        <Button variant="danger">Delete</Button>
      </Line>
      <Line label="disabled">
        <Button disabled>Manage</Button>
        <Button variant="primary" disabled>
          Allow
        </Button>
        <Button variant="danger" disabled>
          Delete
        </Button>
      </Line>
      <Line label="busy">
        <Button busy={isBusy}>Saving</Button>
        <Button busy={isBusy} variant="primary" icon={Archive}>
          Restoring
        </Button>
        <Button onClick={() => setIsBusy(!isBusy)}>{isBusy ? 'Finish' : 'Start'}</Button>
      </Line>
      <Line label="with key">
        <Button hotkey="esc">Deny</Button>
        <Button variant="primary" hotkey="⏎">
          Allow
        </Button>
        <Button variant="danger" icon={Trash2} hotkey="Ctrl+⏎">
          Delete
        </Button>
      </Line>
      <Line label="send">
        <SendButton onClick={() => {}} />
        <SendButton variant="next" onClick={() => {}} />
        <SendButton disabled onClick={() => {}} />
      </Line>
      <Line label="icon">
        <Tooltip message="Small">
          <IconButton icon={RefreshCw} aria-label="Small" size="small" />
        </Tooltip>
        <Tooltip message="Medium" hotkey="Ctrl+R">
          <IconButton icon={RefreshCw} aria-label="Medium" />
        </Tooltip>
        <Tooltip message="Large" icon={Settings} placement="below">
          <IconButton icon={RefreshCw} aria-label="Large" size="large" />
        </Tooltip>
        <Tooltip message="After a second" delay={1000}>
          <IconButton icon={RefreshCw} aria-label="Composer" size="composer" />
        </Tooltip>
        <IconButton icon={RefreshCw} aria-label="Emphasis" variant="emphasis" />
        <IconButton icon={RefreshCw} aria-label="Active" variant="active" />
        <Tooltip message="Nothing to refresh">
          <IconButton icon={RefreshCw} aria-label="Disabled" disabled />
        </Tooltip>
      </Line>
      <Line label="on or off">
        <Toggle aria-label="Notices" value={isBusy} onChange={setIsBusy} />
        <Toggle aria-label="Small notices" value={isBusy} onChange={setIsBusy} size="small" />
        <Toggle aria-label="Fixed notices" value={isBusy} disabled />
        <Checkbox aria-label="Tick" checked={isBusy} onChange={() => setIsBusy(!isBusy)} />
      </Line>
      <Line label="keys">
        <KeyChip>⌘K</KeyChip>
        <KeyChip>esc</KeyChip>
        <KeyChip>↑↓</KeyChip>
      </Line>
      <Line label="spinner">
        <Spinner size={10} />
        <Spinner size={12} tone="spinner" />
        <Spinner size={14} tone="current" />
        <Spinner />
        <Spinner size={20} tone="spinner" />
      </Line>
      <TextField label="Server name" placeholder="my-server" />
      <TextField aria-label="Address" defaultValue="htps://mcp.skerry" error="This address does not answer." />
      <TextField aria-label="Fixed" placeholder="Not editable" disabled />
      <TextArea label="Description" placeholder="Add a description..." />
      <TextArea
        label="What happened?"
        rows={2}
        defaultValue="The seats of both Sundays are counted twice."
        error="The report could not be sent. Your text is kept."
      />
      <SearchInput aria-label="Search settings" placeholder="Search settings..." value={search} onChange={setSearch} />
      <Meter icon={Zap} label="Standard" percent={64} />
      <Meter icon={Sparkles} label="Premium" percent={120} />
      <Meter icon={Sparkles} label="Not known yet" percent={undefined} />
      <Line label="pill">
        <MonoPill>src/seats</MonoPill>
        <MonoPill maxWidth={160}>/srv/exports/2026-05/sunday.csv</MonoPill>
      </Line>
      <p className="text-normal text-primary">
        Read <MonoPill>notes.md</MonoPill> on the way
      </p>
      <p className="text-normal text-primary">
        Running text with{' '}
        <Tooltip message="Attached to the line that the pointer came in on" inline>
          <span className="decoration-line-strong underline underline-offset-3">
            a phrase that may wrap over two lines
          </span>
        </Tooltip>{' '}
        in its middle.
      </p>
    </>
  );
}
