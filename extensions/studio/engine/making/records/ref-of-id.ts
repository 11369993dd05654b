import { badInput } from '#packages/contracts'
import { library } from '../../library/library.ts'
import type { AttachmentRef, MakingOutput } from '../types/records.ts'
import { getInput, getOutput, outputsOf, requestsOf } from './lookups.ts'

/** What an id names, or "@3.1" in a project: the newest finished version’s. Throws 400. */
export function refOfId(raw: string, project?: string): AttachmentRef {
  const id = raw.replace(/^studio:/, '').replace(/^@/, '')
  const [, seq, idx] = /^(\d+)\.(\d+)$/.exec(id) ?? []
  if (seq && idx) {
    if (!project) throw badInput(`@${id} is a result of a project: say which project.`)
    const output = resultOf(project, Number(seq), Number(idx))
    if (!output) throw badInput(`There is no @${id} in that project.`)
    return { kind: 'output', outputId: output.id }
  }
  if (library().get(id)) return { kind: 'item', itemId: id }
  if (getOutput(id)) return { kind: 'output', outputId: id }
  if (getInput(id)) return { kind: 'file', fileId: id }
  throw badInput(`Nothing in Studio is called ${raw}.`)
}

function resultOf(project: string, seq: number, idx: number): MakingOutput | undefined {
  const newest = requestsOf(project).findLast(
    (request) => request.seq === seq && request.status === 'done',
  )
  return newest && outputsOf(newest.id).find((output) => output.idx === idx)
}
