/*
 * Loaded before an engine in a process of its own: what that asks of OpenRouter goes to the fake,
 * and nothing it asks of other hosts leaves this computer.
 */

const { FAKE_OPENROUTER = '' } = process.env
const real = globalThis.fetch

globalThis.fetch = async (url, init) => {
  const address = String(url instanceof Request ? url.url : url)
  if (address.startsWith('http://127.0.0.1:')) return real(url, init)
  const fake = address.replace(/^https:\/\/openrouter\.ai(?=\/)/, FAKE_OPENROUTER)
  if (fake === address) throw new Error(`nothing answers ${address} in this test`)
  return real(fake, init)
}
