import type { ToolCallInfo } from '@vorn/client-core/feed/tool-call-info';
import { colorIntegrationLogoFor } from '../../brands/integration-brands';
import { McpLogo } from '../../brands/mcp-logo';
import { MonoPill } from '../../components/ui/controls/mono-pill';
import { displayServer, parseMcpCall, parseSearchTools } from '../connector-calls';
import { useToolScope } from '../tool-scope';
import { CallVerb, ToolLine } from './tool-line';

/** The mark of the first service that has one, else the general mark of connectors. */
export function ConnectorLogo({ slugs }: { slugs: readonly string[] }) {
  const Logo = slugs.map(colorIntegrationLogoFor).find(Boolean) ?? McpLogo;
  return <Logo size={14} className="opacity-60" />;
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

/** A search for tools that a connected service offers. */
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
