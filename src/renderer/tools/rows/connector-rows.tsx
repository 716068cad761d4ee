import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { integrationLogoFor } from '../../brands/integration-logos';
import { McpLogo } from '../../brands/mcp-logo';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { displayServer, parseMcpCall, parseSearchTools } from '../connector-calls';
import { useToolScope } from '../tool-scope';
import { CallVerb, ToolLine } from './tool-line';

/** Of the first of these services that has a mark; else that of all connectors. In its colours it would be too pale. */
export function ConnectorLogo({ slugs }: { slugs: readonly string[] }) {
  const Logo = slugs.map(integrationLogoFor).find(Boolean) ?? McpLogo;
  return <Logo size={14} />;
}

/** A call of a connected service's tool. */
export function McpCallRow({ tc }: { tc: ToolCallInfo }) {
  const { toConnector } = useToolScope();
  const call = parseMcpCall(tc);
  if (!call) return null;
  return (
    <ToolLine icon={<ConnectorLogo slugs={[toConnector(call.server)]} />}>
      <CallVerb tc={tc} category={(inProgress) => (inProgress ? 'Calling' : 'Called')} />
      <MonoPill maxWidth={300}>{call.tool}</MonoPill>
    </ToolLine>
  );
}

/** A look for what a connected service can do. */
export function SearchToolsRow({ tc }: { tc: ToolCallInfo }) {
  const { toConnector } = useToolScope();
  const slug = parseSearchTools(tc);
  if (slug === null) return null;
  const server = toConnector(slug);
  return (
    <ToolLine icon={<ConnectorLogo slugs={[server]} />}>
      <CallVerb
        tc={tc}
        category={(inProgress) => `${inProgress ? 'Searching' : 'Searched'} ${displayServer(server)} tools`}
      />
    </ToolLine>
  );
}
