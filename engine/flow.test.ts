import assert from 'node:assert/strict'
import { test } from 'node:test'
import type { WhatsappLibrary } from '#connectors/src'
import type { Engine } from '#packages/engine'
import type { FlowSeams } from '#packages/recording'
import { flowOn } from './flow.ts'

const libraryCalled = (name: string) => async () => ({ name }) as unknown as WhatsappLibrary

test('a flow is handed what the apps reach the world through', async () => {
  let seams: FlowSeams | undefined
  const benches: unknown[] = []
  const flow = await flowOn([], undefined, {
    whatsapp: libraryCalled('the real one'),
    lab: {
      useLab: (options) => benches.push(options),
      useBench: (bench) => benches.push(bench),
      realBench: 'real',
      pileFor: (experiment) => `/lab/${experiment}`,
      recordPath: (pile, n) => `${pile}/runs/${n}.json`,
      outPath: (pile, n) => `${pile}/runs/${n}.out`,
    },
    async flowFromEnv(given) {
      seams = given
      const setting = { mode: 'replay', dir: '/flow', name: 'flow' } as const
      return { setting, engine: {}, connect: {}, stop: () => {} }
    },
  })
  assert.ok(seams)
  // The Lab begins with its engine.
  seams.bench?.use('played')
  assert.deepEqual(benches, [])
  await flow?.made?.({} as Engine)
  seams.bench?.use(null)
  assert.deepEqual(benches, [{ install: false }, 'played', null])

  const load = flow?.connect.whatsapp
  seams.whatsapp.use(libraryCalled('a played one'))
  assert.deepEqual(await load?.(), { name: 'a played one' })
  seams.whatsapp.use(null)
  assert.deepEqual(await load?.(), { name: 'the real one' })

  const files = ['/lab/x/runs/7.json', '/lab/x/runs/7.out']
  const { bench, made } = seams
  assert.ok(bench)
  assert.deepEqual(bench.made('x', { n: 7 }), files)
  assert.deepEqual(bench.made('x', { record: { n: 7, changed: ['a.csv'] } }), [
    ...files,
    '/lab/x/a.csv',
  ])
  assert.deepEqual(bench.made('x', { record: {} }), [])

  const output = '[download] 100%\n[f] /videos/a b.mp4\t12\n[f] /videos/c.mp4\n'
  assert.deepEqual(made('/opt/bin/yt-dlp', [], output), ['/videos/a b.mp4', '/videos/c.mp4'])
  assert.deepEqual(made('ffmpeg', [], output), [])
})
