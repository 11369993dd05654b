import { type AskFields, present } from '#packages/contracts'
import { isCanvas, isWindowed, toolById } from '../../catalogue/tools.ts'
import { playName } from '../play/play-tools.ts'
import type { CallThread, GrantTarget } from '../types/asks.ts'
import { quoteOf } from './first-words.ts'

/** The tool’s id, also of a session’s key such as "file:<tool>". */
export function toolBehind(key: string): string {
  return key.replace(/^(?:file|install|env):/, '')
}

export function isWindowedTool(id: string): boolean {
  const tool = toolById(id)
  return tool !== undefined && isWindowed(tool)
}

/** The question whether an agent may use a tool or write in Documents. */
export function draftOf(target: GrantTarget, thread?: CallThread, first?: string): AskFields {
  const where = thread?.words ?? 'for this call'
  const isDocuments = 'documents' in target
  const name = isDocuments ? 'Documents' : playName(toolBehind(target.tool))
  return present({
    ...(isDocuments ? documentsWords(where) : toolWords(toolBehind(target.tool), name, where)),
    quote: quoteOf(name, first),
    facts: [{ label: isDocuments ? 'Place' : 'Tool', value: name }],
    answers: [
      { value: 'yes', label: 'Allow', kind: 'go' as const },
      { value: 'no', label: 'Don’t', kind: 'quiet' as const },
    ],
  })
}

function documentsWords(where: string) {
  return {
    title: 'Let the agent write files in Documents?',
    sub: `It may then write and keep files in Lab’s Documents, ${where}.`,
    why: 'Lab asks once before an agent writes in your Documents.',
    saidNo: 'You said no. Nothing was written.',
  }
}

function toolWords(id: string, name: string, where: string) {
  const tool = toolById(id)
  if (tool && isWindowed(tool)) {
    return {
      title: `Let the agent open ${name}?`,
      sub: `It may then start ${name} on this computer as you, ${where}. ${name} runs in its own window.`,
      why: 'Lab asks once before an agent starts anything on this computer.',
      saidNo: 'You said no. Nothing started.',
    }
  }
  if (tool && isCanvas(tool)) {
    return {
      title: `Let the agent draw on the untitled ${name} canvas?`,
      sub: `It may then write ${name}’s untitled canvas, ${where}. The canvas shows each change.`,
      why: 'Lab asks once before an agent writes anything on this computer.',
      saidNo: 'You said no. Nothing was written.',
    }
  }
  return {
    title: `Let the agent run lines in ${name}?`,
    sub: `It may then run lines and files in ${name} and write ${name}’s untitled files, on this computer as you, ${where}. Each line shows on ${name}’s card.`,
    why: 'Lab asks once before an agent runs anything in a tool on this computer.',
    saidNo: 'You said no. Nothing ran.',
  }
}
