import { execFile, execFileSync, spawn } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { TestContext } from 'node:test'
import { setTimeout as wait } from 'node:timers/promises'
import { promisify } from 'node:util'
import type { Card } from '#packages/contracts'
import { engine, inEngine, load, mount, PRESS, server } from '#packages/engine'
import { ffmpeg, run } from '#packages/media'
import { entryOf } from '../extensions/studio/engine/making/models/registry.ts'
import type { MakingRequest } from '../extensions/studio/engine/making/types/records.ts'
import { studio } from '../extensions/studio/engine/state/studio.ts'
import { openrouter } from '../tests/fakes/openrouter.ts'

/*
 * What making costs in a home that has been lived in: the home of Make with 300 projects beside
 * reading their rows, a work card among many, and the engine’s memory while a long video comes in.
 */

const PROJECTS = 300
const REQUESTS = 20
const VIDEO_BYTES = 500_000_000
const TIMES = 15
const TOKEN = 'a token'
const VEO = 'google/veo-3.1-fast'

// With all models, and nobody’s key.
process.env.AI_MOCK = '1'
const folder = mkdtempSync(join(tmpdir(), 'bench-making-'))
const ends: (() => unknown)[] = []
try {
  const video = await inStudio(measure)
  delete process.env.AI_MOCK
  await measureMemory(video)
} finally {
  for (const end of ends.reverse()) await end()
  rmSync(folder, { recursive: true, force: true })
}

async function inStudio<Answer>(
  work: (ask: (path: string) => Promise<unknown>) => Promise<Answer>,
) {
  const e = engine({ home: join(folder, 'full'), quiet: true, env: {} })
  const apps = await load([join(import.meta.dirname, '../extensions/studio')])
  mount(e, apps)
  const door = server(e, { token: TOKEN, apps })
  const headers = { authorization: `Bearer ${TOKEN}` }
  try {
    return await inEngine(e, async () => {
      for (const app of apps) await app.start?.(e)
      return work(async (path) => (await door.request(path, { headers })).text())
    })
  } finally {
    e.close()
  }
}

/** Gives a video. */
async function measure(ask: (path: string) => Promise<unknown>): Promise<Buffer> {
  const { e, projects, requests, outputs } = studio()
  fill(0, 10)
  const few = await median(readWork)
  fill(10, PROJECTS * REQUESTS)
  const rows = await median(() => {
    projects.all()
    requests.all()
    outputs.all()
  })
  const home = await median(() => ask('/studio/make'))
  tell(`the home of Make, ${PROJECTS} projects`, home, rows, 'reading their rows', 3)
  fill(PROJECTS * REQUESTS, 10_000)
  tell('a work card among 10,000 requests', await median(readWork), few, 'among 10', 1.5)

  const file = join(folder, 'waves.mp4')
  await run(
    ffmpeg('-y', '-f', 'lavfi', '-i', 'testsrc2=s=1280x720:d=6', '-pix_fmt', 'yuv420p', file),
  )
  return readFileSync(file)

  function readWork() {
    return e.dispatch('studio.work', { run: 'run-7' }, PRESS)
  }
}

function fill(from: number, to: number) {
  const { e, projects, requests, outputs } = studio()
  requests.batch(() => {
    for (let n = from; n < to; n++) {
      const at = e.store.now() - (to - n) * 60_000
      const project = `pr-${n % PROJECTS}`
      const name = `Chairs ${n % PROJECTS}`
      const times = { at, updated: at, seen: at }
      projects.put({ id: project, name, part: 'i-words', folder: name, ...times })
      const request = requestAt(n, project, at)
      requests.put(request)
      const id = `${request.id}-1`
      const path = `Studio/${name}/1-1.jpg`
      outputs.put({
        id,
        request: request.id,
        idx: 1,
        kind: 'image',
        path,
        width: 1024,
        height: 1024,
        at,
      })
    }
  })
}

function requestAt(n: number, project: string, at: number): MakingRequest {
  const id = `rq-${n}`
  return {
    id,
    project,
    seq: Math.floor(n / PROJECTS) + 1,
    head: id,
    part: 'i-words',
    task: 'create',
    model: 'google/gemini-nano-banana-2.1',
    prompt: 'a red chair in an empty room, late afternoon, seen from the door',
    attachments: [],
    params: { count: 1, aspect: '1:1' },
    status: 'done',
    progress: 1,
    estimate: 0.04,
    cost: 0.04,
    costSource: 'inline',
    bound: 'exact',
    via: 'openrouter',
    run: `run-${n}`,
    at,
    started: at,
    finished: at,
  }
}

/** The engine’s own process gets the video from a service that is played here. */
async function measureMemory(video: Buffer) {
  const router = await openrouter({
    after: (end: () => unknown) => ends.push(end),
  } as unknown as TestContext)
  const { endpointTag = '', video: spec } = entryOf(VEO) ?? {}
  router.keys.set('sk-or-good', {})
  router.media.lists(VEO, {
    tag: endpointTag,
    options: Object.keys(spec?.options?.parameters ?? {}),
  })
  router.media.video = { polls: 1, result: video }

  const env = {
    ...process.env,
    ...router.env,
    TESSARY_HOME: join(folder, 'home'),
    TESSARY_PORT: '0',
    TESSARY_TOKEN: TOKEN,
    OPENROUTER_API_KEY: 'sk-or-good',
    AI_VIDEO_POLL_MS: '50',
  }
  const child = spawn(process.execPath, ['engine/main.ts'], { env })
  ends.push(async () => {
    child.kill()
    await once(child, 'close')
  })
  let address: string | undefined
  for (let output = ''; !address; address = / engine on (http:\S+),/.exec(output)?.[1]) {
    output += (await once(child.stdout, 'data')).join('')
  }
  const ask = async (path: string, body?: object) => {
    const headers = { authorization: `Bearer ${TOKEN}` }
    const sent = body ? { method: 'POST', body: JSON.stringify(body) } : {}
    return (await fetch(address + path, { ...sent, headers })).json()
  }
  const megabytes = () =>
    Number(execFileSync('ps', ['-o', 'rss=', '-p', String(child.pid)], { encoding: 'utf8' })) / 1000

  // Until today’s prices are read nothing is sent. The first video warms the engine up.
  while (!(await make())) await wait(1000)
  router.media.video = { polls: 1, result: padded(video) }
  const before = megabytes()
  const most = await make()
  const job = [...router.media.jobs.keys()].at(-1) ?? ''
  const least = await plainDownload(
    `https://openrouter.ai/api/v1/videos/${job}/content`,
    router.env,
  )
  const [more, floor] = [most - before, least].map((megabytes) => megabytes.toFixed(0))
  console.log(`a video of 500 MB: ${more} MB more memory, where a plain download takes ${floor}`)

  /** Gives the most memory that the engine had meanwhile; 0 when nothing was sent. */
  async function make(): Promise<number> {
    const input = { mode: 'text-to-video', prompt: 'waves', by: VEO }
    const { data } = (await ask('/functions/studio.video', { input })) as Card
    if (!data) return 0
    const { request } = data as { request: string }
    let most = 0
    for (;;) {
      most = Math.max(most, megabytes())
      const card = (await ask('/functions/studio.request', { input: { request } })) as Card
      const { state } = card.data as { state: string }
      if (state === 'done') return most
      if (state === 'failed') throw new Error(card.summary)
    }
  }
}

/** The megabytes that Node needs to write what it fetches into a file. */
async function plainDownload(address: string, env: NodeJS.ProcessEnv): Promise<number> {
  const script = `
    import { createWriteStream } from 'node:fs'
    import { pipeline } from 'node:stream/promises'
    const { rss } = process.memoryUsage
    const before = rss()
    let most = 0
    setInterval(() => { most = Math.max(most, rss()) }, 20).unref()
    const headers = { authorization: 'Bearer sk-or-good' }
    const { body } = await fetch(${JSON.stringify(address)}, { headers })
    await pipeline(body, createWriteStream(${JSON.stringify(join(folder, 'plain.mp4'))}))
    console.log((most - before) / 1e6)`
  const { stdout } = await promisify(execFile)(
    process.execPath,
    ['--input-type=module', '-e', script],
    { env: { ...process.env, ...env } },
  )
  return Number(stdout)
}

/** The video with a box at its end that players pass over. */
function padded(video: Buffer): Buffer {
  const long = Buffer.alloc(video.length + VIDEO_BYTES)
  video.copy(long)
  long.writeUInt32BE(VIDEO_BYTES, video.length)
  long.write('free', video.length + 4)
  return long
}

/** Of as many times again, once the code is warm. */
async function median(work: () => unknown) {
  const taken: number[] = []
  for (let n = -TIMES; n < TIMES; n++) {
    const from = performance.now()
    await work()
    if (n >= 0) taken.push(performance.now() - from)
  }
  return taken.sort((one, other) => one - other)[TIMES >> 1] ?? Number.NaN
}

function tell(what: string, ms: number, floor: number, than: string, most: number) {
  const times = (ms / floor).toFixed(1)
  console.log(
    `${what}: ${ms.toFixed(1)} ms, ${times} times ${than} (${floor.toFixed(1)} ms), of at most ${most}`,
  )
}
