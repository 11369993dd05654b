import { relative, resolve, sep } from 'node:path'
import { type HookCtx, realOf, type ToolCall, textArg } from '#packages/agent'

const WRITING = ['write_file', 'edit_file', 'delete_file']
const KEPT_FOLDERS = ['revisions', 'files', 'runs', 'put-aside']

/**
 * A maker agent’s `beforeCall`: its file tools write only the working files and assets, never the
 * program’s own record, revisions, runs or memory. `folderOf` gives the program’s folder; what
 * counts is where a path really leads, not how it is written.
 */
export function guardRecord<State>(record: string, folderOf: (state: State) => string) {
  return ({ name, args }: ToolCall, { state }: Pick<HookCtx<State>, 'state'>) => {
    if (!WRITING.includes(name)) return undefined
    const path = textArg(args, 'path').trim().replace(/^\.\//, '')
    const folder = folderOf(state)
    const place = realOf(resolve(folder, path))
    // It leads nowhere, and the tool says so itself.
    if (place === undefined) return undefined
    const inFolder = relative(realOf(folder) ?? folder, place).replaceAll(sep, '/')
    if (!isRecordFile(record, inFolder)) return undefined
    const owner = record === 'rule.json' ? 'rule' : 'automation'
    return `Not run: ${path} is the ${owner}'s own record. Write program.js, scripts/ or assets/.`
  }
}

/** Some disks don’t tell cases apart, so neither does this. */
function isRecordFile(record: string, path: string): boolean {
  const key = path.toLowerCase()
  const [top = ''] = key.split('/')
  return key.startsWith(record) || key.startsWith('state.json') || KEPT_FOLDERS.includes(top)
}
