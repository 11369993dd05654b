import { PROGRAM, stepCosts } from '#packages/programs'
import type { SpaceAutomation } from '#packages/spaces'
import { SOURCE_READS } from '../../agent/before-call.ts'
import type { AutomationAgentState } from '../../agent/state.ts'
import { gate } from '../automations/gate.ts'
import { recordsOf } from '../automations/records.ts'
import { automationOf } from '../automations/view.ts'
import { spaces } from '../bound.ts'
import { programActions } from './actions.ts'

/** What the space holds of its own: no program can start on it. */
const NO_SOURCES = ['kept', 'thing']

/** What the agent is told of the space and of the automation that it works on. */
export function stateOf(record: SpaceAutomation): AutomationAgentState {
  const { e, files, memory, core } = spaces()
  const { space: id, name } = record
  const { offers, wordOf, kept } = e.spaces
  const space = files.spaces.get(id)
  const sources = core.sources
    .list(id)
    .filter(({ kind, state }) => !NO_SOURCES.includes(kind) && state !== 'waiting')
  const reads = sources.flatMap(({ kind }) => offers.find(kind)?.offer.reads ?? [])
  const looked = gate().look(record)
  const { title, state, when } = automationOf(looked)
  const scripts = Object.keys(looked.files).filter((path) => path !== PROGRAM)
  return {
    space: space?.name ?? 'the space',
    ...(space?.topic && { topic: space.topic }),
    card: kept(id)?.lines ?? [],
    sources: sources.map(({ title, kind, ref, account }) => {
      const through = account ? `, account ${account}` : ''
      return `${title} (${wordOf(kind)}, ${kind}:${ref}${through})`
    }),
    others: recordsOf(id)
      .filter((other) => other.name !== name)
      .map((other) => `“${other.title}”: ${other.about}`),
    changing: {
      title,
      state,
      trigger: when ?? 'by hand',
      scripts,
      ...(memory && { program: looked.files[PROGRAM] ?? '' }),
    },
    reads: SOURCE_READS.filter((read) => reads.includes(read)),
    actions: programActions(),
    costs: stepCosts(e),
    // Without a folder to read in, it is told all there is to read.
    ...(memory
      ? { language: e.workflow.reference() || '(The reference isn’t here yet.)' }
      : { folder: files.automations.home(record).root }),
  }
}
