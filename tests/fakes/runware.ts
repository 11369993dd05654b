import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { TestContext } from 'node:test'
import { ADDRESSES } from '#packages/models'
import { Ids } from '#packages/store'
import { sendJson } from './openai-server.ts'

type Json = Record<string, unknown>

/** How a job that it takes goes. */
export interface FakeTask {
  /** The polls that it isn’t done at. */
  polls: number
  /** In percent, at each of these polls; not told when absent. */
  progress?: number
  /** In US dollars; not told when absent. */
  cost?: number
  /** What a download of the result gives. */
  result: Buffer
  /** It fails with this error. */
  failure?: RunwareRefusal
}

/** An error in Runware’s own form. */
export interface RunwareRefusal {
  code: string
  message: string
  parameter?: string
  /** 400 when absent. */
  status?: number
  /** In seconds. */
  retryAfter?: number
}

/**
 * What a request comes to in place of its answer; "taken" is cut off after the tasks were, and
 * "unanswered" never is.
 */
type Mishap = RunwareRefusal | 'taken' | 'lost' | 'unanswered'

/** The host that finished videos lie on. */
const RESULTS = 'https://vm.runware.ai'
const UUID = /^[0-9a-f]{8}-[0-9a-f]{4}-4[0-9a-f]{3}-[89ab][0-9a-f]{3}-[0-9a-f]{12}$/
const ASYNC = new Set(['videoInference', '3dInference'])
/** One white point. */
const PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8/5+hHgAHggJ/PchI7wAAAABJRU5ErkJggg=='

/**
 * Runware on the loopback address: pictures at once, videos and 3D models as jobs that are polled,
 * the account, the pages of its models, and the results to download.
 *
 *     const service = await runware(t)
 *     service.next.polls = 2
 *     const e = engine({ fetch: service.fetch, … })   // with the key `service.key`
 *     service.tasks[0].positivePrompt
 *
 * An engine in a process of its own reaches it by the variables of `service.env`.
 */
export async function runware(t: TestContext, { others }: { others?: typeof fetch } = {}) {
  const key = 'rw-good'
  const tasks: Json[] = []
  const jobs = new Map<string, { task: Json; polls: number } & FakeTask>()
  const usedIds = new Set<string>()
  const pages = new Map<string, Json>()
  const mishaps: Mishap[] = []
  const service = {
    key,
    /** All that was sent but polls and looks at the account. */
    tasks,
    /** By task UUID. */
    jobs,
    /** How the jobs go that it takes from here on. */
    next: { polls: 1, cost: 0.5, result: Buffer.from('a video') } as FakeTask,
    account: { balance: 10, used30d: 3 },
    /** By slug: the pages of its models. */
    pages,
    /** Of a task that it doesn’t know it says nothing, in place of an error. */
    silent: false,
    /** So many of the next downloads break off half way. */
    broken: 0,
    /** The next requests come to this, in turn. */
    meets: (...next: Mishap[]) => void mishaps.push(...next),
  }

  function answerTo(task: Json): Json[] {
    const { taskType, taskUUID, operation } = task
    const same = { taskType, taskUUID }
    if (typeof taskUUID !== 'string' || !UUID.test(taskUUID)) {
      throw refused(task, 'invalidTaskUUID', 'Invalid value for taskUUID.', 'taskUUID')
    }
    if (taskType === 'getResponse') return polled(task)
    if (taskType === 'accountManagement') {
      const { balance, used30d } = service.account
      return [{ ...same, operation, balance, usage: { last30Days: { credits: used30d } } }]
    }

    tasks.push(task)
    if (usedIds.has(taskUUID)) {
      throw refused(task, 'duplicateTaskUUID', 'This taskUUID was used already.', 'taskUUID')
    }
    usedIds.add(taskUUID)
    if (taskType === 'modelSearch') return [{ ...same, results: [], totalResults: 0 }]
    if (taskType === 'mediaStorage') return [{ ...same, operation, mediaUUID: Ids.world() }]
    if (!task.model) throw refused(task, 'missingModel', 'Missing required parameter.', 'model')
    if (taskType === 'imageInference') return pictures(task)
    if (!ASYNC.has(String(taskType)) || task.deliveryMethod !== 'async') {
      throw refused(task, 'invalidTaskType', 'Invalid value for taskType.', 'taskType')
    }
    jobs.set(taskUUID, { ...service.next, task })
    return [same]
  }

  function pictures({ taskType, taskUUID, outputType, numberResults = 1, includeCost }: Json) {
    const picture =
      outputType === 'base64Data'
        ? { imageBase64Data: PNG }
        : { imageURL: `${RESULTS}/image/${taskUUID}.png` }
    const cost = includeCost ? { cost: service.next.cost } : {}
    const one = { taskType, taskUUID, imageUUID: Ids.world(), ...picture, ...cost }
    return Array.from({ length: Number(numberResults) }, () => one)
  }

  function polled(poll: Json): Json[] {
    const job = jobs.get(String(poll.taskUUID))
    if (!job) {
      if (service.silent) return []
      throw refused(poll, 'taskNotFound', 'Task not found.', 'taskUUID')
    }
    const { taskType, taskUUID, includeCost } = job.task
    const same = { taskType, taskUUID }
    if (job.polls-- > 0) {
      const progress = job.progress === undefined ? {} : { progress: job.progress }
      return [{ ...same, status: 'processing', ...progress }]
    }
    if (job.failure) throw new Refused({ taskType, taskUUID, ...job.failure })
    const cost = includeCost && job.cost !== undefined ? { cost: job.cost } : {}
    const done = { ...same, status: 'success', ...cost }
    if (taskType === 'videoInference') {
      return [{ ...done, videoUUID: Ids.world(), videoURL: `${RESULTS}/video/${taskUUID}.mp4` }]
    }
    const url = `${RESULTS}/3d/${taskUUID}.glb`
    return [{ ...done, outputs: { files: [{ uuid: Ids.world(), url }] } }]
  }

  async function serve(request: IncomingMessage, response: ServerResponse) {
    let text = ''
    for await (const piece of request.setEncoding('utf8')) text += piece
    const path = request.url ?? ''
    if (request.method === 'GET') return serveFile(path, response)

    const mishap = mishaps.shift()
    if (mishap === 'lost') return response.destroy()
    try {
      if (request.headers.authorization !== `Bearer ${key}`) {
        const task = { taskType: 'authentication' }
        throw refused(task, 'invalidApiKey', 'Invalid API key.', 'apiKey', 401)
      }
      if (typeof mishap === 'object') throw new Refused({ ...mishap })
      const data = (JSON.parse(text) as Json[]).flatMap(answerTo)
      if (mishap === 'unanswered') return undefined
      return mishap ? response.destroy() : sendJson(response, 200, { data })
    } catch (error) {
      if (!(error instanceof Refused)) throw error
      const { status = 400, ...own } = error.own
      return sendJson(response, Number(status), { errors: [own] })
    }
  }

  function serveFile(path: string, response: ServerResponse) {
    const slug = /^\/docs\/models\/(.+)\/schema\.json$/.exec(path)?.[1]
    const page = slug && pages.get(slug)
    if (page) return sendJson(response, 200, page)
    const uuid = /^\/(?:video|3d)\/(.+)\.\w+$/.exec(path)?.[1]
    const file = path.startsWith('/image/')
      ? Buffer.from(PNG, 'base64')
      : uuid && jobs.get(uuid)?.result
    if (!file) return response.writeHead(404).end()
    response.writeHead(200, { 'content-length': file.length })
    if (service.broken-- <= 0) return response.end(file)
    return response.write(file.subarray(0, file.length / 2), () => response.destroy())
  }

  const server = createServer((request, response) => {
    serve(request, response).catch(() => response.destroy())
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const address = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  t.after(() => {
    server.closeAllConnections()
    server.close()
  })

  return Object.assign(service, {
    /** For the engine’s `fetch`: `others` answers for all other hosts. */
    fetch: (async (url, init) => {
      const target = String(url instanceof Request ? url.url : url)
      const host = [ADDRESSES.runwareApi, ADDRESSES.runware, RESULTS].find((one) =>
        target.startsWith(`${one}/`),
      )
      if (host) return fetch(target.replace(host, address), init)
      if (others) return others(url, init)
      throw new Error(`nothing answers ${target} in this test`)
    }) as typeof fetch,
    env: {
      NODE_OPTIONS: `--import=${import.meta.resolve('./outside.ts')}`,
      FAKE_RUNWARE: address,
      RUNWARE_API_KEY: key,
    },
  })
}

class Refused extends Error {
  own: Json

  constructor(own: Json) {
    super(String(own.message))
    this.own = own
  }
}

function refused(task: Json, code: string, message: string, parameter: string, status = 400) {
  const { taskType, taskUUID } = task
  return new Refused({ code, message, parameter, taskType, taskUUID, status })
}
