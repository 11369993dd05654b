import assert from 'node:assert/strict'
import { existsSync, readdirSync } from 'node:fs'
import { createServer } from 'node:net'
import { join } from 'node:path'
import { test } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { COMPUTE_IMAGE, docker, type MachineAsk } from '#packages/compute-providers'
import { scratchHome } from './scratch-home.ts'
import { dockerHere, dockerSays } from './shell/docker-here.ts'

/*
 * A machine in a real Docker, from its making to its end.
 */

const TOKEN = 'opensesame-opensesame-opensesame'

test('an engine runs in a container, with its secrets in no place that others read', async (t) => {
  const env = await dockerHere(t)
  if (!env) return
  process.env.DOCKER_HOST = env.DOCKER_HOST
  const home = scratchHome()
  const driver = docker({ home })
  const [offer] = await driver.offers()
  const [size] = offer?.sizes ?? []
  assert.ok(offer && size)
  const hand = { TESSARY_TOKEN: TOKEN, TESSARY_SECRETS_KEY: 'k'.repeat(43) }
  const ask: MachineAsk = {
    name: 'Build box',
    offer: offer.id,
    size: size.id,
    image: `${COMPUTE_IMAGE}:0.1.0`,
    env: { TESSARY_DEVICE_NAME: 'Build box' },
    hand,
    port: await freePort(),
  }
  const { providerId, door } = await driver.make(ask, ({ line }) => t.diagnostic(line))
  const hands = join(home, 'compute', 'hands')
  await answers(door)
  assert.deepEqual(readdirSync(join(hands, providerId)), [])

  const container = dockerSays(env, 'inspect', providerId)
  assert.doesNotMatch(container, new RegExp(`${TOKEN}|${hand.TESSARY_SECRETS_KEY}`))
  const [{ Config, HostConfig }] = JSON.parse(container)
  assert.equal(Config.Labels.tessary, 'machine')
  assert.ok(Config.Env.includes('TESSARY_DEVICE_NAME=Build box'))
  const bindings = Object.values(HostConfig.PortBindings).flat()
  assert.deepEqual(bindings, [{ HostIp: '127.0.0.1', HostPort: String(ask.port) }])

  await driver.stop(providerId)
  assert.equal(await driver.state(providerId), 'stopped')
  await driver.start(providerId, hand)
  await answers(door)
  assert.equal(await driver.state(providerId), 'running')

  // Its port is taken: what was made of the second one goes again.
  await assert.rejects(
    driver.make(ask, () => {}),
    { status: 502, line: /^The machine didn’t start: .*port/ },
  )
  assert.deepEqual(readdirSync(hands), [providerId])
  assert.equal(dockerSays(env, 'volume', 'ls', '-q'), `${providerId}-home`)

  await driver.remove(providerId)
  await driver.remove(providerId)
  assert.equal(await driver.state(providerId), 'gone')
  assert.equal(dockerSays(env, 'volume', 'ls', '-q'), '')
  assert.equal(existsSync(join(hands, providerId)), false)
  await assert.rejects(driver.start(providerId, hand), { status: 409, line: /gone/ })
  assert.equal(existsSync(join(hands, providerId, 'hand.json')), false)
})

/** Waits until the machine’s engine answers with the token that it was handed. */
async function answers(door: string) {
  const late = AbortSignal.timeout(60_000)
  const headers = { authorization: `Bearer ${TOKEN}` }
  while (!(await fetch(`${door}/setup`, { headers }).catch(() => undefined))?.ok) {
    late.throwIfAborted()
    await wait(100)
  }
}

async function freePort() {
  const server = createServer()
  await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve))
  const { port } = server.address() as { port: number }
  await new Promise((resolve) => server.close(resolve))
  return port
}
