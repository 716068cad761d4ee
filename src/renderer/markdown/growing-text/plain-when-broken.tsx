import { Component, type ReactNode } from 'react';

interface PlainWhenBrokenProps {
  /** Shown in place of children that fail, until it changes. */
  text: string;
  children: ReactNode;
}

/** Keeps one part of a text that can't be drawn from taking the window with it. */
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
