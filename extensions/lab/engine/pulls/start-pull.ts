import { messageOf, present, TessaryError, whenOf } from '#packages/contracts'
import { engineRun } from '../runs/engine-run.ts'
import { attempt } from '../runs/keep-ended.ts'
import { bytesWords } from '../runs/words.ts'
import { isTable } from '../shelf/data-table.ts'
import { keepDataOrigin, keepModelCard } from '../shelf/keep-cards.ts'
import { lab } from '../state/lab.ts'
import type { GoingPull, PullPlan } from '../types/pulls.ts'
import type { CountedRun, RunBy, StartedRun } from '../types/runs.ts'
import { goingPull, goingPulls, pullKey } from './going-pulls.ts'
import { endData } from './half-data.ts'
import { pullBegan } from './open-pulls.ts'
import { needsKey, planStops, sourceWords } from './plan-pull.ts'
import { pullHubDataset, pullHubModel } from './pull-hub.ts'
import { pullOllama } from './pull-ollama.ts'
import { roomForPull } from './room.ts'
import { freeShelfName, onShelf } from './shelf-place.ts'

/** Begins a pull as a run of the experiment, and doesn’t wait for it. Throws 409 when it goes already. */
export function startPull(experiment: string, asked: PullPlan, by: RunBy): StartedRun {
  if (goingPull(asked)) {
    throw new TessaryError(`${asked.id} is being pulled already.`, { status: 409 })
  }
  // Another thing may have got the planned name since, or this one may have landed for somebody else.
  const shelf = onShelf(asked)?.name ?? freeShelfName(asked.kind, asked.id)
  const plan = { ...asked, shelf }
  const pull: GoingPull = { experiment, n: 0, plan, done: 0 }
  const key = pullKey(plan)
  // Before anything is waited for: two may begin in one tick.
  goingPulls().set(key, pull)
  try {
    const what = `${plan.kind === 'dataset' ? 'dataset ' : ''}${plan.id}`
    const ran = `pull ${what} from ${sourceWords(plan)}`
    const run = engineRun(experiment, 'pull', ran, { pulled: pulledOf(plan, 0) }, by, (run) =>
      pullWork(run, pull),
    )
    pull.n = run.n
    const open = { ...plan, experiment, n: run.n }
    attempt(open, 'after a quit nobody would be told of its end', () => pullBegan(open))
    // It comes before whoever waits for the end.
    const forget = () => void goingPulls().delete(key)
    run.done.then(forget, forget)
    return run
  } catch (error) {
    goingPulls().delete(key)
    throw new TessaryError(`The pull of ${plan.id} didn’t start.`, { detail: messageOf(error) })
  }
}

function pulledOf(plan: PullPlan, bytes: number) {
  const { from, id, files } = plan
  return { source: `${from}:${id}`, shelf: shelfPath(plan), bytes, files: files.length }
}

function shelfPath({ kind, shelf }: PullPlan) {
  return `${kind === 'dataset' ? 'data' : 'models'}/${shelf}`
}

async function pullWork(run: CountedRun & { signal: AbortSignal }, pull: GoingPull) {
  const { plan } = pull
  // The press may have come long after the plan, and other pulls have begun since.
  const free = await roomForPull(pull)
  const stop = plan.bytes > free && planStops({ ...plan, free, fits: false })
  if (stop) throw new TessaryError(stop, { status: 409 })
  run.line(firstLine(plan))
  const isOllama = plan.from === 'ollama'
  const { bytes, path } = isOllama
    ? { bytes: await pullOllama(run, pull) }
    : await (plan.kind === 'dataset' ? pullHubDataset : pullHubModel)(run, pull)
  run.signal.throwIfAborted()
  run.record().pulled = pulledOf(plan, bytes)
  await keepCard(plan, bytes, path)
  attempt(pull, 'it still counts as half here', () => endData(plan))
  run.line(`On the shelf: ${shelfPath(plan)}`)
  // What Ollama pulled lies in its own store.
  return { ok: true, bytes: isOllama ? 0 : bytes }
}

function firstLine(plan: PullPlan) {
  const here = plan.files.reduce((sum, file) => sum + (file.here ? file.size : 0), 0)
  return [
    `Pulling ${plan.id} from ${sourceWords(plan)} (${bytesWords(plan.bytes)})`,
    here > 0 ? `, ${bytesWords(here)} already here` : '',
    needsKey(plan) ? ' with your Hugging Face account' : '',
  ].join('')
}

async function keepCard(plan: PullPlan, bytes: number, path: string | undefined) {
  const { kind, from, id, shelf: name, revision, files, licence, how, rows } = plan
  const today = whenOf(lab().now(), { day: true })
  if (kind === 'model') {
    await keepModelCard(
      present({
        name,
        kind: 'pulled',
        source: `${from}:${id}${revision ? `@${revision}` : ''}`,
        size: files.reduce((sum, file) => sum + file.size, 0) || bytes,
        licence,
        how,
        pulled: today,
        path,
      }),
    )
    return
  }
  const paths = files.map((file) => file.path)
  const at = revision ? ` at ${revision.slice(0, 8)}` : ''
  await keepDataOrigin(
    present({
      name,
      from: present({
        kind: from,
        says: `Hugging Face dataset ${id}${at}`,
        dataset: id,
        revision,
        files: paths,
        licence,
      }),
      rows,
      kept: today,
      file: tableIn(paths),
    }),
  )
}

/** The one table of a dataset. Where its rows lie in several, programs get its folder. */
function tableIn(paths: string[]): string {
  const tables = paths.filter((path) => isTable(path) && path.toLowerCase() !== 'origin.json')
  // Beside its rows it may have JSON that tells of it.
  const others = tables.filter((path) => !/\.json$/i.test(path))
  const [table = '', ...more] = others.length > 0 ? others : tables
  return more.length > 0 ? '' : table
}
