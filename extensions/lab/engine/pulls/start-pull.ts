import { messageOf, present, TessaryError, whenOf } from '#packages/contracts'
import { isExperiment, pileOf } from '../places/place-records.ts'
import { mark } from '../places/sessions.ts'
import { engineRun } from '../runs/engine-run.ts'
import { bytesWords, ranWords } from '../runs/words.ts'
import { isTable } from '../shelf/data-table.ts'
import { keepDataOrigin, keepModelCard } from '../shelf/keep-cards.ts'
import { lab } from '../state/lab.ts'
import type { GoingPull, PullAsker, PullPlan } from '../types/pulls.ts'
import type { CountedRun, RunBy, RunRecord, StartedRun } from '../types/runs.ts'
import { goingPull, goingPulls, pullKey } from './going-pulls.ts'
import { needsKey, sourceWords } from './plan-pull.ts'
import { pullHubDataset, pullHubModel } from './pull-hub.ts'
import { pullOllama } from './pull-ollama.ts'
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
    // It never rejects, and comes before whoever waits for the end.
    void run.done.then(() => goingPulls().delete(key))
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
  run.line(firstLine(plan))
  const isOllama = plan.from === 'ollama'
  const { bytes, path } = isOllama
    ? { bytes: await pullOllama(run, pull) }
    : await (plan.kind === 'dataset' ? pullHubDataset : pullHubModel)(run, pull)
  run.signal.throwIfAborted()
  run.record().pulled = pulledOf(plan, bytes)
  await keepCard(plan, bytes, path)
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
      file: paths.find(isTable) ?? '',
    }),
  )
}

/** Shows a pull’s end in the experiment’s thread, and tells its next turn where the thing is. */
export function landed(
  experiment: string,
  plan: PullPlan,
  record: RunRecord,
  asked: PullAsker = {},
) {
  const { root, closed } = lab()
  // A mark would bring back the chat of one that was deleted meanwhile.
  if (closed.aborted || !isExperiment(pileOf(root, experiment))) return
  mark(experiment, 'lab.run', ranWords(record), { n: record.n }, asked.exchange)
  mark(experiment, 'lab.told', landedWords(plan, record), {})
}

function landedWords({ id, kind, from }: PullPlan, record: RunRecord): string {
  const { n, state, pulled, stopped, error } = record
  const begins = `Run ${n} (the pull of ${id}) has ended`
  if (state === 'stopped') {
    const why = stopped?.line ?? 'Stopped'
    return `${begins}: ${why}. What came down stays; pulling it again goes on from there.`
  }
  if (state !== 'done') {
    return `${begins} before it was all here: ${(error ?? 'it failed').replace(/\.$/, '')}.`
  }
  const { shelf = '', bytes = 0 } = pulled ?? {}
  const name = shelf.replace(/^\w+\//, '')
  const use =
    from === 'ollama'
      ? `Call it as ollama/${id} (lab.models.ask, or Ollama’s client).`
      : kind === 'dataset'
        ? `Read it from lab.shelf.data("${name}").`
        : `Load it by its Hub name ("${id}") offline, or lab.shelf.model("${name}") for its card.`
  return `${begins}: on the shelf, ${shelf} (${bytesWords(bytes)} came down). ${use}`
}
