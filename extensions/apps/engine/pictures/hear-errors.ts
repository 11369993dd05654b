import type { ChromeTab } from '#packages/engine'

const MOST_LETTERS = 300
/** A screen can print without end, and the engine holds all of it. */
const MOST_ERRORS = 1000

interface Thrown {
  exceptionDetails: { text: string; exception?: { description?: string } }
}

interface Printed {
  type: string
  args: { value?: unknown; description?: string }[]
}

interface Logged {
  entry: { level: string; text: string; url?: string }
}

/** Keeps the errors that a page’s console says from now on, each once. */
export function hearErrors(tab: ChromeTab): Set<string> {
  const errors = new Set<string>()
  const add = (text: string) => {
    const error = text.trim().slice(0, MOST_LETTERS)
    if (error && errors.size < MOST_ERRORS) errors.add(error)
  }

  tab.on<Thrown>('Runtime.exceptionThrown', ({ exceptionDetails: { text, exception } }) =>
    add(exception?.description ?? text),
  )
  tab.on<Printed>('Runtime.consoleAPICalled', ({ type, args }) => {
    if (type === 'error') add(args.map(textOf).join(' '))
  })
  tab.on<Logged>('Log.entryAdded', ({ entry: { level, text, url = '' } }) => {
    if (level === 'error') add(`${text} ${url}`)
  })
  return errors
}

const textOf = ({ value, description = '' }: Printed['args'][number]) =>
  value === undefined ? description : String(value)
