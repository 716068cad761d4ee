import type { CatalogEntry } from '@vorn/gateway-api/integrations';
import { useMemo } from 'react';
import { pickRandomTools } from './demo-tools';
import { backgroundForSlug, backgroundPositionFor } from './landscapes';
import { PluginToolUseDemo } from './plugin-tool-use-demo';

interface CustomServerDemoProps {
  entry: CatalogEntry;
  toolNames: readonly string[];
}

/** A server that the user has added, with some of its tools. They stay the same until the server's tools change. */
export function CustomServerDemo({ entry, toolNames }: CustomServerDemoProps) {
  const names = toolNames.join('\n');
  const tools = useMemo(() => pickRandomTools(names.split('\n')), [names]);
  const bg = backgroundForSlug(entry.slug);
  return (
    <PluginToolUseDemo
      entry={entry}
      bg={bg}
      backgroundPosition={backgroundPositionFor(bg)}
      tools={tools}
      searchBubble={false}
    />
  );
}
