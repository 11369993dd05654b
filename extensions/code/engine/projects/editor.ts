import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { TessaryError } from '#packages/contracts'
import { canRun, find, platformWords, startAndLeave, startOf } from '#packages/os'

interface Editor {
  name: string
  command: string
  /** Its app on a Mac. */
  app: string
  /** Its program on Windows, below the person’s own programs. */
  exe: string
}

/** The first that is there is used. */
const EDITORS: readonly Editor[] = [
  { name: 'Cursor', command: 'cursor', app: 'Cursor', exe: 'cursor/Cursor.exe' },
  { name: 'Zed', command: 'zed', app: 'Zed', exe: 'Zed/Zed.exe' },
  {
    name: 'VS Code',
    command: 'code',
    app: 'Visual Studio Code',
    exe: 'Microsoft VS Code/Code.exe',
  },
  { name: 'Sublime Text', command: 'subl', app: 'Sublime Text', exe: 'Sublime Text/subl.exe' },
]

/** The code editor on this computer, and the program or app that is its start. */
export function editorHere(): { name: string; program: string } | undefined {
  for (const editor of EDITORS) {
    const program = editorProgram(editor)
    if (program) return { name: editor.name, program }
  }
  return undefined
}

/** Answers the editor’s name. */
export async function openInEditor(folder: string): Promise<string> {
  const editor = editorHere()
  if (!editor) {
    throw new TessaryError(`There is no code editor on this ${platformWords().computer}.`, {
      fix: 'Get one, such as VS Code or Zed.',
      status: 409,
    })
  }
  const { name, program } = editor
  const isApp = program.endsWith('.app')
  const { cmd, args } = isApp
    ? { cmd: 'open', args: ['-a', program, folder] }
    : startOf(program, [folder])
  if (!(await startAndLeave(cmd, args))) throw new TessaryError(`${name} didn’t open.`)
  return name
}

function editorProgram({ command, app, exe }: Editor): string | undefined {
  if (process.platform === 'win32') {
    const program = join(process.env.LOCALAPPDATA ?? '', 'Programs', exe)
    return canRun(program) ? program : undefined
  }
  const apps =
    process.platform === 'darwin' ? ['/Applications', join(homedir(), 'Applications')] : []
  return (
    apps.map((folder) => join(folder, `${app}.app`)).find(existsSync) ?? find(command) ?? undefined
  )
}
