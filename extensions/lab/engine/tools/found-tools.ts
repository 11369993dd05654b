import { homedir, userInfo } from 'node:os'
import { messageOf } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { hasTool, toolPath } from '#packages/os'
import { CATALOGUE } from '../../catalogue/catalogue.ts'
import { lab } from '../state/lab.ts'
import type { Detection } from '../types/catalogue.ts'
import { askProgram } from './ask-program.ts'
import { detectTools } from './detect-tools.ts'
import { personsPath } from './persons-path.ts'

const NUMBER = /\bv?\d+(?:\.\d+)+(?:-[A-Za-z0-9]+)?/

/** The detection of this start, and the app’s own Node: each is looked for once. */
const latest = perEngine((): { detection?: Promise<Detection>; appNode?: Promise<string> } => ({}))

/** The catalogue’s tools on this computer, looked for once a start, or `again`. Never rejects. */
export function foundTools(again = false): Promise<Detection> {
  const state = latest()
  if (again || !state.detection) state.detection = detect()
  return state.detection
}

async function detect(): Promise<Detection> {
  const { options, log } = lab()
  try {
    if (options.detect) return await options.detect()
    return await detectTools({
      catalogue: CATALOGUE,
      env: { ...process.env, PATH: await personsPath() },
      platform: process.platform,
      home: homedir(),
    })
  } catch (error) {
    log(`lab: the tools on this device weren’t read: ${messageOf(error)}`)
    return { tools: [], ways: [] }
  }
}

/** The version’s number in what a program printed; `name` is the tool’s. */
export function versionOf(line: string, name = ''): string {
  const at = line.toLowerCase().lastIndexOf(name.toLowerCase())
  const after = at < 0 ? '' : line.slice(at + name.length)
  return (NUMBER.exec(after) ?? NUMBER.exec(line))?.[0] ?? ''
}

/** The person’s login shell. */
export function shellName(env: NodeJS.ProcessEnv, platform: NodeJS.Platform): string {
  if (platform === 'win32') return lastOfPath(env.ComSpec ?? 'cmd.exe').replace(/\.exe$/i, '')
  return lastOfPath(env.SHELL || accountShell())
}

function accountShell() {
  try {
    return userInfo().shell ?? ''
  } catch {
    return ''
  }
}

const lastOfPath = (path: string) => path.split(/[/\\]/).at(-1) ?? ''

/** The version of the app’s own Node; empty when it can’t be told. */
export async function appNodeVersion(): Promise<string> {
  const { appNode } = lab().options
  const state = latest()
  if (!appNode) state.appNode ??= ownNode()
  try {
    return (await (appNode ? appNode() : state.appNode)) ?? ''
  } catch {
    return ''
  }
}

async function ownNode() {
  if (!hasTool('node')) return ''
  const { code, stdout } = await askProgram(toolPath('node'), ['--version'], { env: {} })
  return code === 0 ? versionOf(stdout) : ''
}
