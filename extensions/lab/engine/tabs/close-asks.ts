import { basename } from 'node:path/posix'
import { count } from '#packages/contracts'
import { renamed } from '../../catalogue/tools.ts'
import { executing } from '../files/execute/goes.ts'
import { isDbTool, isPlayTool, playName } from '../play/play-tools.ts'
import { closeFacts } from '../play/pty/close-facts.ts'
import type { CloseAsk } from '../types/tabs.ts'
import { tabThing } from './address.ts'
import { toolRunning } from './end-tab.ts'
import { sideKey } from './side-of.ts'
import { messagesIn } from './side-words.ts'
import { untitledAsks } from './untitled-asks.ts'

/** What the window asks, in this order, before the tab closes. */
export async function closeAsks(address: string): Promise<CloseAsk[]> {
  const thing = tabThing(address)
  switch (thing?.kind) {
    case 'tool': {
      const tool = renamed(thing.id)
      const path = executing(tool)
      return [
        ...chatAsks(address),
        ...(await cardAsks(tool)),
        ...(path?.startsWith(`scratch/${tool}/`) ? [executeAsk(path)] : []),
        ...(await untitledAsks(tool)),
      ]
    }
    case 'file': {
      const { path } = thing
      return [
        ...chatAsks(address, basename(path)),
        ...(toolRunning(path) ? [executeAsk(path)] : []),
      ]
    }
    case 'python':
      return pythonAsks(thing.experiment)
    default:
      return []
  }
}

function chatAsks(address: string, file?: string): CloseAsk[] {
  const key = sideKey(address)
  const messages = key ? messagesIn(key) : 0
  if (messages === 0) return []
  const naming = file ? `, naming ${file} where it is` : ''
  return [
    {
      kind: 'chat',
      words: 'Keep the chat with the agent?',
      sub: `It has ${count(messages, 'message')}. Keep makes an experiment of it${naming}. Don’t keep deletes it.`,
    },
  ]
}

async function cardAsks(tool: string): Promise<CloseAsk[]> {
  const facts = isPlayTool(tool) ? await closeFacts(tool) : undefined
  const name = playName(tool)
  if (facts?.front) {
    return [
      {
        kind: 'front',
        words: `The ${name} is running ${facts.front}. Close it anyway?`,
        sub: 'Closing ends the shell and every program it started.',
        code: facts.front,
      },
    ]
  }
  // An empty line can go on too.
  if (typeof facts?.going !== 'string') return []
  return [
    {
      kind: 'line',
      words: `${name} is still working on a ${isDbTool(tool) ? 'query' : 'line'}. Close it anyway?`,
      sub: `Closing ends ${name} and what it started.`,
      code: facts.going,
    },
  ]
}

async function pythonAsks(experiment: string): Promise<CloseAsk[]> {
  const facts = await closeFacts('python', { experiment })
  if (typeof facts?.going !== 'string') return []
  return [
    {
      kind: 'line',
      words: 'Python is still working on a line. Close it anyway?',
      sub: 'Closing ends this experiment’s Python and what it started. The chat stays.',
      code: facts.going,
    },
  ]
}

function executeAsk(path: string): CloseAsk {
  return {
    kind: 'execute',
    words: `${basename(path)} is still running. Close it anyway?`,
    sub: 'Closing ends the program Execute started.',
  }
}
