import { Component, type ReactNode } from 'react';

interface PlainWhenBrokenProps {
  /** Shown in place of children that fail, until it changes. */
  text: string;
  children: ReactNode;
}

/** Shows a part of a text as it was written if drawing it throws, so that the rest of the window stays. */
export class PlainWhenBroken extends Component<PlainWhenBrokenProps, { isBroken: boolean }> {
  override state = { isBroken: false };

  static getDerivedStateFromError() {
    return { isBroken: true };
  }

  override componentDidUpdate({ text }: PlainWhenBrokenProps) {
    if (this.state.isBroken && text !== this.props.text) this.setState({ isBroken: false });
  }

  override render() {
    const { text, children } = this.props;
    return this.state.isBroken ? <p className="whitespace-pre-wrap">{text}</p> : children;
  }
}
