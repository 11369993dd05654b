import { count, present, usd } from '#packages/contracts'
import { studio } from '../../state/studio.ts'
import { logoOf } from '../models/logo-of.ts'
import { modelName } from '../models/model-name.ts'
import { entryOf } from '../models/registry.ts'
import { KIND_NOUNS } from '../rules/kind-words.ts'
import { partOf } from '../rules/parts.ts'
import type { MakingKind } from '../types/grid.ts'
import type { MakingRequest } from '../types/records.ts'
import type { OutputView, StudioWorkCard } from '../types/views.ts'
import { runView } from '../views/run-view.ts'
import { projectPlace } from './project-place.ts'

/** A request as Chat’s work card shows it. */
export function workOf(request: MakingRequest): StudioWorkCard {
  const { id, project, part, model, via, estimate, cost, started, finished, status } = request
  const view = runView(request)
  const entry = entryOf(model)
  const kind = partOf(part)?.kind ?? 'image'
  return present({
    request: id,
    project,
    name: studio().projects.get(project)?.name ?? 'Studio',
    state: view.state,
    kind,
    model: { id: model, name: modelName(request), logo: entry ? logoOf(entry) : 'generic' },
    paid: via !== 'apple' && (estimate ?? cost ?? 0) > 0,
    price: estimate,
    charged: view.charged,
    line: describeOutputs(kind, view.outputs, modelName(request)),
    prompt: request.prompt,
    progress: view.progress,
    left: status === 'running' ? secondsLeft(request) : undefined,
    at: request.at,
    started,
    finished,
    outputs: view.outputs.map((output) => shownOutput(kind, output)),
    why: view.why && whyShown(view.why),
    open: projectPlace(project),
  })
}

/** What stands under its price. */
export function priceNote({ state, price }: StudioWorkCard): string {
  if (price === null) return 'Priced when it lands.'
  return state === 'asking'
    ? `About ${usd(price)}. It waits for your yes before anything is sent.`
    : 'Priced before anything was sent.'
}

/** "2 pictures · 1024 × 1024 · Gemini". */
function describeOutputs(kind: MakingKind, outputs: readonly OutputView[], model: string): string {
  const [first] = outputs
  const size = first?.width && first.height ? `${first.width} × ${first.height}` : ''
  return [count(Math.max(1, outputs.length), KIND_NOUNS[kind]), size, model]
    .filter(Boolean)
    .join(' · ')
}

function secondsLeft({ progress, started = 0 }: MakingRequest): number | undefined {
  if (progress <= 0.05 || progress >= 1) return undefined
  const seconds = (studio().e.store.now() - started) / 1000
  return Math.max(1, Math.round((seconds * (1 - progress)) / progress))
}

function shownOutput(kind: MakingKind, output: OutputView): StudioWorkCard['outputs'][number] {
  const { id, width, height, ready, text } = output
  return present({
    kind: output.kind,
    w: width,
    h: height,
    ready,
    id,
    ...outputPicture(kind, output),
    text: text && ('body' in text ? text.body : text.caption),
  })
}

/** One that was kept is the Library’s. */
function outputPicture(kind: MakingKind, { kept, pic }: OutputView) {
  if (!kept) return { src: pic.src, full: pic.file }
  const full = kind === 'image' ? `/studio/preview/${kept}` : `/studio/media/${kept}`
  return { item: kept, src: `/studio/thumb/${kept}`, full }
}

function whyShown({ line, said, by, fix, cost }: NonNullable<StudioWorkCard['why']>) {
  return { line, said, by, fix, cost }
}
