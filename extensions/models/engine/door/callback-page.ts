const WORDS = {
  connected: ['OpenRouter is connected', 'You can close this tab and go back to The Tessary.'],
  stale: ['Nothing is waiting for OpenRouter', 'Start again from The Tessary.'],
  refused: [
    'OpenRouter didn’t connect',
    'Go back to The Tessary and sign in again, or paste a key instead.',
  ],
} as const

/** What the person’s browser shows at the end of a sign-in. */
export function callbackPage(answer: keyof typeof WORDS) {
  const [title, line] = WORDS[answer]
  return `<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<meta name="color-scheme" content="dark">
<title>${title}</title>
<style>
body { margin: 0; min-height: 100vh; display: grid; place-content: center; padding: 24px;
  background: #1b1b1d; color: #e9e9ec; font: 15px/1.5 system-ui, sans-serif; text-align: center }
h1 { font-size: 20px; font-weight: 600; margin: 0 0 8px }
p { margin: 0; color: #a5a5ad }
</style>
<h1>${title}</h1>
<p>${line}</p>
</html>
`
}
