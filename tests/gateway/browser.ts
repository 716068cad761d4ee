/**
 * Makes a choice on one of the gateway's pages, like a person in the browser. Returns the link that opens the
 * application again.
 */
export async function chooseInBrowser(address: string, choice: string): Promise<string> {
  const page = await fetch(address);
  if (!page.ok) throw new Error(`The page answers ${page.status}.`);
  const [, action = ''] = /<form method="post" action="([^"]+)"/.exec(await page.text()) ?? [];
  const response = await fetch(new URL(action, address), {
    method: 'POST',
    body: new URLSearchParams({ choice }),
    redirect: 'manual',
  });
  return response.headers.get('location') ?? '';
}
