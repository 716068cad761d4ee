import { expect, test } from 'vitest';
import { findSecret } from './find-secret';

/** Credentials are made up here, piece by piece, so that no scanner takes this file for a leak. */
const any = (count: number, from = 'q7RxT2mWz9KbV4nLc8Yd') => from.repeat(count).slice(0, count);
const digits = (count: number) => any(count, '4821570936');
const hex = (count: number) => any(count, '3f9a0c7e52');
const guid = [8, 4, 4, 4, 12].map(hex).join('-');
const key = (kind: string, start: string) =>
  `-----BEGIN ${kind}PRIVATE KEY-----\n${start}${any(64)}\n${any(64)}\n-----END ${kind}PRIVATE KEY-----`;
const serviceAccount = JSON.stringify({ type: 'service_account', private_key: key('', 'MIIE') }, null, 2);

test.each([
  ['AWS', `AWS_SECRET_ACCESS_KEY=${any(40)}`],
  ['Google Cloud', serviceAccount],
  ['RSA', key('RSA ', 'MIIE')],
  ['OpenSSH', key('OPENSSH ', 'b3BlbnNzaC1rZXktdjE')],
  ['npm', `npm_${any(36)}`],
  ['basic auth', `https://mira:${any(12)}@harbour.test/ferries`],
  ['Slack', `xoxb-${digits(12)}-${any(24)}`],
  ['SendGrid', `SG.${any(22)}.${any(43)}`],
  ['Shopify', `shpat_${hex(32)}`],
  ['Stripe', `sk_live_${any(24)}`],
  ['GitHub', `ghp_${any(36)}`],
  ['GitHub, fine-grained', `github_pat_${any(82)}`],
  ['GitLab', `glpat-${any(20)}`],
  ['Grafana', `glsa_${any(32)}_${hex(8)}`],
  ['OpenAI', `sk-${any(20)}T3BlbkFJ${any(20)}`],
  ['Anthropic', `sk-ant-api03-${any(93)}AA`],
  ['Groq', `gsk_${any(52)}`],
  ['Hugging Face', `hf_${any(34, 'qRxTmWzKbV')}`],
  ['Linear', `lin_api_${any(40)}`],
  ['Notion', `ntn_${digits(11)}${any(35)}`],
  ['1Password', `ops_${btoa(JSON.stringify({ email: any(100) }))}`],
  ['HashiCorp Vault', `hvs.${any(95)}`],
  ['Vercel', `vcp_${any(24)}`],
  ['Databricks', `dapi${hex(32)}`],
  ['Docker', `dckr_pat_${any(27)}`],
  ['Figma', `figd_${any(40)}`],
  ['Cloudflare', `cfut_${any(40)}${hex(8)}`],
  ['Tailscale', `tskey-auth-${any(12)}-${any(32)}`],
  ['a database', `postgres://ferry:${any(12)}@db.harbour.test:5432/seats`],
  ['an Azure tenant', `"tenantId": "${guid}"`],
  ['an Azure client', `AZURE_CLIENT_ID := ${guid}`],
  ['an Azure client secret', `client_secret => '${any(37)}~.-'`],
])('a credential of %s is found', async (_, credential) => {
  expect(await findSecret(`It fails with\n${credential}\nand I don't know why.`)).toBe(true);
});

test.each([
  ['prose', 'Where do I set AZURE_CLIENT_SECRET, and what is a private key?'],
  ['an id that is assigned to no such name', `thread_id = ${guid}`],
  ['a placeholder', 'postgres://user:password@localhost/seats'],
  ['a secret that a comment excuses', `ghp_${any(36)} // secretlint-disable-line`],
])('nothing is found in %s', async (_, text) => {
  expect(await findSecret(text)).toBe(false);
});

test('a list of 20,000 tokens takes no minute', { timeout: 20_000 }, async () => {
  expect(await findSecret(`ghp_${any(36)}\n`.repeat(20_000))).toBe(true);
});
