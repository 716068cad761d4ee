/*
 * Lays out the shared frame of X's single-item cards around ConnectorDetailCard, adding the logo,
 * the width and the error text. An error that parseXError finds in the call is turned into a
 * message and sets errorOverride; without one, the message is null and REQUEST_FAILED remains as
 * the fallback.
 */
import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import type { ReactNode } from 'react';
import { XLogo } from '../../brands/x-logo';
import { ConnectorDetailCard } from '../card/connector-card';
import { parseXError, REQUEST_FAILED, xErrorMessage } from './x-errors';

interface XCardFrameProps {
  tc: ToolCallInfo;
  collapsed: boolean;
  header: string;
  loadingLabel?: string;
  emptyMessage: string;
  /** Null while there is nothing to show. */
  children: ReactNode;
}

/** The card of a call that returns one tweet or person. */
export function XCardFrame({ tc, loadingLabel = 'Querying X…', ...rest }: XCardFrameProps) {
  const error = parseXError(tc);
  return (
    <ConnectorDetailCard
      tc={tc}
      icon={<XLogo size={13} />}
      maxWidthClass="max-w-conversation"
      loadingLabel={loadingLabel}
      errorFallback={REQUEST_FAILED}
      errorOverride={error !== null}
      errorMessage={error && xErrorMessage(error)}
      {...rest}
    />
  );
}
