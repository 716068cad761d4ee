import { lintSource } from '@secretlint/core';
import { rules as recommended } from '@secretlint/secretlint-rule-preset-recommend';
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

/** The engine compares all findings with each other: for a list of 20,000 tokens that would take a minute. */
const MAX_FINDINGS_PER_RULE = 1000;

const CONFIG = {
  rules: [...recommended, azure].map((rule) => ({ id: rule.meta.id, rule: withFewFindings(rule) })),
};

function withFewFindings(rule: SecretLintRuleCreator): SecretLintRuleCreator {
  return {
    ...rule,
    create(context, options) {
      let count = 0;
      const report: typeof context.report = (finding) => {
        if (++count <= MAX_FINDINGS_PER_RULE) context.report(finding);
      };
      return rule.create({ ...context, report }, options);
    },
  };
}

/** Whether a text seems to hold a credential that no comment in it tells the engine to ignore. */
export async function findSecret(text: string): Promise<boolean> {
  const content = `${text}\n`; // the engine misses such a comment in a last line without a line feed
  const source = { filePath: 'message.txt', ext: '.txt', contentType: 'text', content } as const;
  const { messages } = await lintSource({ source, options: { config: CONFIG, noPhysicFilePath: true } });
  return messages.length > 0;
}
