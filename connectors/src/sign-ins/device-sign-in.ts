import { badInput } from '#packages/contracts'
import type { ConnectCore, PendingSignIn, SignInClient } from '../types.ts'
import { type Asked, begin, refuse } from './begin-and-end.ts'
import { keepTokens } from './browser-sign-in.ts'
import { clientFor, clientIn } from './sign-in-client.ts'
import { type DeviceStart, devicePoll, deviceStart } from './token-calls.ts'

const SLOWER_BY = 5

/** Shows a code, which the person types on the service’s page; `id` is that of their own app. */
export async function signInDevice(core: ConnectCore, asked: Asked, id?: string) {
  const { service, slot } = asked
  const client = id?.trim() ? clientIn(service, id) : await clientFor(core, service, slot)
  if (!client) throw badInput('Paste your app’s id first.')
  const start = await deviceStart(core, service, client)
  if (!start) {
    const { name } = core.def(service)
    throw badInput(
      `${name} didn’t take that app id. Check it, and that the app allows this kind of sign-in.`,
    )
  }
  const { code, url } = start
  const signIn = begin(core, asked, 'device', { client, code, url })
  core.open(url)
  core.background(waitForTokens(core, signIn, client, start))
}

async function waitForTokens(
  core: ConnectCore,
  signIn: PendingSignIn,
  client: SignInClient,
  start: DeviceStart,
) {
  let { interval } = start
  await core.sleep(interval * 1000)
  while (core.pending.isLive(signIn)) {
    if (core.e.store.now() > start.expires) return refuse(core, signIn)
    const poll = await devicePoll(core, signIn.id, client, start.device)
    if ('over' in poll) return refuse(core, signIn)
    if ('done' in poll) return keepTokens(core, signIn, async () => poll.done)
    if (poll.wait === 'slower') interval += SLOWER_BY
    await core.sleep(interval * 1000)
  }
}
