import { join } from 'node:path'
import { type LoadWhatsapp, loadWhatsapp } from '#connectors/src'
import { type Engine, inEngine } from '#packages/engine'
import type { HelperDriver } from '#packages/helpers'
import { type Flow, type FlowSeams, flowFromEnv } from '#packages/recording'
import { flowSeams } from '../extensions/lab/engine/index.ts'

/** What a flow goes through; tests bring their own. */
export interface FlowParts {
  flowFromEnv: typeof flowFromEnv
  lab: typeof flowSeams
  /** Loads the real WhatsApp library. */
  whatsapp: LoadWhatsapp
}

const PARTS: FlowParts = { flowFromEnv, lab: flowSeams, whatsapp: loadWhatsapp }

/**
 * Turns on the recording, replay or watched real run that `TESSARY_FLOW` names. A flow reaches the
 * outside world in the apps’ place, so it is handed what each of them goes through; flows can’t
 * import apps themselves. `keysFile` is the text of the file that `TESSARY_FLOW_KEYS` named.
 */
export async function flowOn(
  drivers: Pick<HelperDriver, 'ID' | 'useTap' | 'where'>[],
  keysFile?: string,
  parts: FlowParts = PARTS,
): Promise<Flow | undefined> {
  const { lab } = parts
  let whatsapp = parts.whatsapp
  let bench: unknown
  let engine: Engine | undefined
  // Its state is the engine’s, which is made after the flow.
  const useBench = () => {
    if (engine) inEngine(engine, () => lab.useBench(bench))
  }

  const seams: FlowSeams = {
    whatsapp: {
      use: (load) => {
        whatsapp = load ?? parts.whatsapp
      },
      real: parts.whatsapp,
    },
    bench: {
      use: (runs) => {
        bench = runs
        useBench()
      },
      real: lab.realBench,
      made: (experiment, outcome) => benchFiles(lab, experiment, outcome),
    },
    helpers: drivers.map((driver) => ({
      helper: driver.ID,
      use: (tap) => driver.useTap(tap ?? undefined),
      bin: driver.where() ?? null,
    })),
    made: downloads,
  }
  const flow = await parts.flowFromEnv(seams, process.env, { keysFile })
  if (!flow) return undefined
  return {
    ...flow,
    connect: { ...flow.connect, whatsapp: () => whatsapp() },
    async made(e) {
      engine = e
      inEngine(e, () => lab.useLab({ install: false }))
      useBench()
      await flow.made?.(e)
    },
  }
}

/** What one run of the Lab’s bench wrote: its record, its output and the files it changed. */
function benchFiles(lab: FlowParts['lab'], experiment: string, outcome: unknown): string[] {
  const record = recordOf((outcome as { record?: unknown } | null)?.record) ?? recordOf(outcome)
  if (!record) return []
  const pile = lab.pileFor(experiment)
  const changed = (record.changed ?? []).map((path) => join(pile, path))
  return [lab.recordPath(pile, record.n), lab.outPath(pile, record.n), ...changed]
}

function recordOf(value: unknown) {
  const record = value as { n?: unknown; changed?: string[] } | null | undefined
  return typeof record?.n === 'number' ? { n: record.n, changed: record.changed } : undefined
}

/** The files that the downloader reports, each on a line of its own: "[f] <path>⇥…". */
function downloads(command: string, _: string[], output: string): string[] {
  if (!command.endsWith('yt-dlp')) return []
  return output
    .split('\n')
    .filter((line) => line.startsWith('[f] '))
    .map((line) => line.slice(4).split('\t', 1)[0] ?? '')
}
