import { html } from 'hono/html'
import type { SignInEnd } from '../types.ts'

/** What the person reads in the browser after a service’s sign-in page. */
export function callbackPage({ done, name = 'It' }: SignInEnd) {
  const [line, next] = endWords(done, name)
  return html`<!doctype html>
<html lang="en">
<head>
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>${line}</title>
<style>
  body { margin: 0; min-height: 100vh; display: grid; place-content: center; text-align: center;
    background: #161616; color: #ededed; font: 15px/1.5 system-ui, sans-serif }
  h1 { margin: 0 0 .4em; font-size: 20px; font-weight: 600 }
  p { margin: 0; color: #a0a0a0 }
</style>
</head>
<body><main><h1>${line}</h1><p>${next}</p></main></body>
</html>
`
}

function endWords(done: SignInEnd['done'], name: string) {
  if (done === 'connected') {
    return [`${name} is connected`, 'You can close this tab and go back to The Tessary.']
  }
  if (done === 'stale') {
    return ['Nothing is waiting for this sign-in', 'Start again from The Tessary.']
  }
  return [`${name} didn’t connect`, 'Go back to The Tessary and connect it again.']
}
