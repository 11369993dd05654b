import { basename, join } from 'node:path'
import type { HelperDriver } from '#packages/helpers'
import type { Flow } from '#packages/recording'
import { type FlowParts, flowParts } from './stand-ins.ts'

/**
 * Turns on the recording, replay or watched real run that `TESSARY_FLOW` names. A flow reaches the
 * outside world in the apps’ place, so it is handed what each of them goes through; flows can’t
 * import apps themselves.
 */
export async function flowOn(
  drivers: Pick<HelperDriver, 'ID' | 'useTap' | 'where'>[],
  parts: FlowParts = flowParts,
): Promise<Flow | undefined> {
  const { lab } = parts
  lab.useLab({ ...lab.options(), install: false })
  let whatsapp = parts.whatsapp

  const flow = await parts.flowFromEnv({
    whatsapp: {
      use: (load) => {
        whatsapp = load ?? parts.whatsapp
      },
      real: parts.whatsapp,
    },
    ...(lab.realBench !== undefined && {
      bench: {
        use: lab.useBenchRuns,
        real: lab.realBench,
        made: (experiment, outcome) => benchFiles(lab, experiment, outcome),
      },
    }),
    helpers: drivers.map((driver) => ({
      helper: driver.ID,
      use: (tap) => driver.useTap(tap ?? undefined),
      bin: driver.where() ?? null,
    })),
    made: downloads,
  })
  if (!flow) return undefined
  return { ...flow, connect: { ...flow.connect, whatsapp: () => whatsapp() } }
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
  if (basename(command) !== 'yt-dlp') return []
  return output
    .split('\n')
    .filter((line) => line.startsWith('[f] '))
    .map((line) => line.slice(4).split('\t', 1)[0] ?? '')
}
