/*
 * Loaded before an engine in a process of its own: what that asks of a service goes to its fake,
 * and nothing it asks of other hosts leaves this computer.
 */

const { FAKE_OPENROUTER, FAKE_RUNWARE, FAKE_ELEVENLABS } = process.env
const FAKES: [host: RegExp, fake: string | undefined][] = [
  [/^https:\/\/openrouter\.ai(?=\/)/, FAKE_OPENROUTER],
  [/^https:\/\/(?:\w+\.)?runware\.ai(?=\/)/, FAKE_RUNWARE],
  [/^https:\/\/api\.elevenlabs\.io(?=\/)/, FAKE_ELEVENLABS],
]
const real = globalThis.fetch

globalThis.fetch = async (url, init) => {
  const address = String(url instanceof Request ? url.url : url)
  if (address.startsWith('http://127.0.0.1:')) return real(url, init)
  const [host, fake] = FAKES.find(([host]) => host.test(address)) ?? []
  if (!host || !fake) throw new Error(`nothing answers ${address} in this test`)
  return real(address.replace(host, fake), init)
}
