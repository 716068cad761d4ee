import { lintSource } from '@secretlint/core';
import { creator as recommended } from '@secretlint/secretlint-rule-preset-recommend';
import type { SecretLintRuleCreator } from '@secretlint/types';

/** A tenant or client id, or a client secret, that is assigned to its name. */
const AZURE =
  /(?:(?:tenant|client)_?id["']?\s*(?::=|=>|=|:)\s*["']?[0-9a-f]{8}-(?:[0-9a-f]{4}-){3}[0-9a-f]{12}|client_?secret["']?\s*(?::=|=>|=|:)\s*["']?[\w~.-]{40}(?![\w~.-]))/gi;

const azure: SecretLintRuleCreator = {
  messages: { found: { en: () => 'found an Azure credential' } },
  meta: { id: 'azure', type: 'scanner', recommended: false, supportedContentTypes: ['text'] },
  create(context) {
    const translate = context.createTranslator(this.messages);
    return {
      file({ content }) {
        for (const { index, 0: found } of content.matchAll(AZURE)) {
          context.report({ message: translate('found'), range: [index, index + found.length] });
        }
      },
    };
  },
};

const CONFIG = {
  rules: [
    { id: '@secretlint/secretlint-rule-preset-recommend', rule: recommended },
    { id: 'azure', rule: azure },
  ],
};

/** Whether a text seems to hold a credential, unless a comment in it tells the engine to ignore that. */
export async function findSecret(content: string): Promise<boolean> {
  const source = { filePath: 'message.txt', ext: '.txt', contentType: 'text', content } as const;
  const { messages } = await lintSource({ source, options: { config: CONFIG, noPhysicFilePath: true } });
  return messages.length > 0;
}
