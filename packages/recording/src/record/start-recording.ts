import { exec, type Programs, spawn } from '#packages/engine'
import { Clock, type FetchLike, Ids, Net } from '#packages/store/light.ts'
import { readFlow, writeCalls, writeFlow } from '../folder/flow-files.ts'
import { hotNow } from '../folder/hot.ts'
import { stopwatch } from '../folder/replay-clock.ts'
import { seal } from '../folder/seal.ts'
import { seededIds } from '../folder/seeded-ids.ts'
import { maskedBench } from '../mask/masked-bench.ts'
import { maskedPrograms } from '../mask/masked-programs.ts'
import type {
  AskingPrograms,
  FlowBench,
  FlowHead,
  FlowSeam,
  FlowSeams,
  Mask,
  NormaliseOptions,
  PlayedWorld,
  RecordedCall,
} from '../types/index.ts'
import { type Exchanges, exchanges, type Recording } from './exchanges.ts'
import { recordedFetch } from './fetch/recorded-fetch.ts'
import { type HelperRuns, helperRuns } from './helper-runs.ts'
import { inOrder } from './in-order.ts'
import { withoutLateSecrets } from './late-secrets.ts'
import { recordedBench } from './recorded-bench.ts'
import { recordedPrograms } from './recorded-programs.ts'
import { keepWhatsApp } from './whatsapp/keep-whatsapp.ts'
import { recordWhatsApp } from './whatsapp/record-whatsapp.ts'

export interface RecorderOptions {
  dir: string
  flow: string
  home: string
  /** Read at each use, as in `NormaliseOptions`. */
  secrets?: readonly string[]
  /** The flow’s own file, below `root`. */
  flowFile?: string
  mask?: Mask
  fence?(programs: Programs): AskingPrograms
  world?: PlayedWorld
  /** A hand-written world may stand for the real one. */
  plays?: boolean
  version?: string
  /** The app’s own unless given. */
  root?: string
}

export interface RunningRecording {
  exchanges: Exchanges
  fetch: FetchLike
  programs: Programs
  world: Programs
  stop(): FlowHead
}

/**
 * Puts a recorder on every way to the world. Leaves all as it was when one of them fails. `leaveFolder` is
 * called before the folder is sealed.
 */
export function startRecording(
  recorder: RecorderOptions,
  seams: Partial<FlowSeams>,
  leaveFolder: () => void,
): RunningRecording {
  const { dir, flow, home, mask, fence, world = {} } = recorder
  const options: NormaliseOptions = {
    home,
    mask,
    get secrets() {
      return recorder.secrets
    },
  }
  const started = { wall: Clock.wall(), clock: Clock.now() }
  const early = new Set(recorder.secrets)
  const recording: Recording = { dir, options, exchanges: exchanges(stopwatch()) }

  const real: Programs = { exec, spawn, ...world.programs }
  const fenced: AskingPrograms = fence?.(real) ?? real
  const edge = mask ? maskedPrograms(fenced, mask) : fenced
  const programs = recordedPrograms(edge, seams.made ?? (() => []), recording)
  const fetch = recordedFetch(world.fetch ?? Net.world, recording)

  const heads: Record<string, FlowSeam> = {
    fetch: seamHead(world.fetch, Net.real()),
    clock: { real: Clock.real() },
    ids: { real: true, why: `seeded by “${flow}”` },
    programs: seamHead(world.programs),
  }
  const undo = new DisposableStack()
  let helpers: HelperRuns | undefined

  function swapAll({ bench, whatsapp, helpers: helperSeams = [] }: Partial<FlowSeams>) {
    Net.use(fetch)
    undo.defer(() => Net.use(null))
    Ids.use(seededIds(flow))
    undo.defer(() => Ids.use(null))
    if (bench) {
      const inner = world.bench ?? (bench.real as FlowBench)
      const masked = mask ? maskedBench(inner, mask) : inner
      bench.use(recordedBench(masked, bench.made, recording))
      undo.defer(() => bench.use(null))
      heads.bench = seamHead(world.bench)
    }
    if (whatsapp) {
      const { ms } = recording.exchanges
      const keep = keepWhatsApp(recording)
      whatsapp.use(recordWhatsApp(world.whatsapp ?? whatsapp.real, { mask, ms, keep }))
      undo.defer(() => whatsapp.use(null))
      heads.whatsapp = seamHead(world.whatsapp)
    }
    for (const { helper, use, bin } of helperSeams) {
      const played = world.helperBin?.[helper]
      const realBin = played ?? bin
      heads[`helper:${helper}`] = realBin
        ? seamHead(played)
        : { real: true, why: 'not on this Mac: nothing to record' }
      if (!realBin) continue
      helpers ??= helperRuns(home, mask)
      use({ bin: helpers.wrapperOf(helper, realBin) })
      undo.defer(() => use(null))
    }
  }
  try {
    swapAll(seams)
  } catch (error) {
    undo.dispose()
    helpers?.end()
    throw error
  }

  return {
    exchanges: recording.exchanges,
    fetch,
    programs,
    world: fenced,

    stop() {
      undo.dispose()
      try {
        helpers?.keep(started.wall, recording)
        const cutOff = recording.exchanges.end()
        const late = recorder.secrets?.filter((secret) => !early.has(secret)) ?? []
        const ended = inOrder(recording.exchanges.calls)
        const all = withoutLateSecrets(dir, [...ended, ...cutOff], late)
        const calls = all.slice(0, ended.length)
        const lost = all.slice(ended.length).map((call, at) => ({ ...call, n: calls.length + at }))
        writeCalls(dir, calls)
        writeFlow(dir, {
          flow,
          version: recorder.version,
          started: started.clock,
          ended: Math.round(started.clock + recording.exchanges.ms()),
          clock: started.clock,
          ids: flow,
          zone: Intl.DateTimeFormat().resolvedOptions().timeZone,
          seams: heads,
          mask: mask?.version ?? null,
          cost: costsOf(calls),
          calls: calls.length,
          ...(lost.length > 0 && { lost }),
          hot: hotNow(recorder.flowFile, recorder.root),
        })
        leaveFolder()
        seal(dir)
        return readFlow(dir)
      } finally {
        helpers?.end()
      }
    },
  }
}

/** `played` is what was written by hand in the real one’s place. */
function seamHead(played: unknown, real = true): FlowSeam {
  return played ? { real: false, why: 'a hand-written play' } : { real }
}

function costsOf(calls: RecordedCall[]): Record<string, number> {
  const costs: Record<string, number> = {}
  for (const { who, cost } of calls) {
    if (cost !== undefined) costs[who] = (costs[who] ?? 0) + cost
  }
  return costs
}
