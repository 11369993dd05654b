import { randomBytes } from 'node:crypto'
import { linkSync, lstatSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { dirname, isAbsolute, join } from 'node:path'
import { codeOf } from './private-file.ts'

/*
 * Where the key lies that seals a home’s secrets, off a Mac. A home has one: the desktop app’s, or
 * that of whoever starts its engine by hand. Every start loads this, so it stands on Node.js alone.
 */

/** The variable that hands an engine the key of its sealed secrets. */
export const SECRETS_KEY = 'TESSARY_SECRETS_KEY'
/** The variable that says, in place of a key, why there is none. A second line tells what helps. */
export const SECRETS_REFUSED = 'TESSARY_SECRETS_REFUSED'

/** In characters. */
export const KEY_LEAST = 32

const APP_KEEPS = [
  'The Tessary’s app keeps this home’s keys: open it there.',
  'Stop this engine, then open The Tessary’s app.',
]

interface Here {
  platform?: string
  env?: NodeJS.ProcessEnv
  /** The person’s own folder. */
  user?: string
}

/** The desktop app’s key of a home. Only the app can open it. */
export function appKeyFile(home: string) {
  return join(home, 'secrets-key.sealed')
}

/**
 * The key of the homes that are opened without the app. It lies outside them: whoever gets the copy
 * of a home doesn’t get it.
 */
export function ownKeyFile({
  platform = process.platform,
  env = process.env,
  user = homedir(),
}: Here = {}) {
  const { APPDATA, XDG_CONFIG_HOME = '' } = env
  const settings =
    platform === 'win32'
      ? APPDATA || join(user, 'AppData', 'Roaming')
      : isAbsolute(XDG_CONFIG_HOME)
        ? XDG_CONFIG_HOME
        : join(user, '.config')
  return join(settings, 'thetessary', 'secrets-key')
}

/**
 * Hands an engine that is started without the app the key of its home, in its environment: the one
 * that is there already, else our own, which is made once. A key that can’t be read is never
 * replaced, since secrets may be sealed with it.
 */
export function handHomeKey(home: string, here: Here = {}) {
  const { platform = process.platform, env = process.env } = here
  if (platform === 'darwin' || env[SECRETS_KEY]) return
  if (fileOrLinkExists(appKeyFile(home))) {
    env[SECRETS_REFUSED] = APP_KEEPS.join('\n')
    return
  }

  const file = ownKeyFile(here)
  try {
    if (!fileOrLinkExists(file)) makeKey(file)
    const key = readFileSync(file, 'utf8').trim()
    if (key.length >= KEY_LEAST) env[SECRETS_KEY] = key
    else env[SECRETS_REFUSED] = refusal(`is shorter than ${KEY_LEAST} characters`, file)
  } catch (error) {
    env[SECRETS_REFUSED] = refusal(`couldn’t be read or made (${codeOf(error)})`, file)
  }
}

function refusal(why: string, file: string) {
  return [
    `This device keeps no secrets: their key ${why}.`,
    `See what is wrong with ${file}, then start The Tessary again.`,
  ].join('\n')
}

/** A link that leads nowhere counts: what it led to may only be away. */
export function fileOrLinkExists(file: string) {
  return lstatSync(file, { throwIfNoEntry: false }) !== undefined
}

/** Of two starts at once the second takes the first one’s key. */
function makeKey(file: string) {
  mkdirSync(dirname(file), { recursive: true, mode: 0o700 })
  const draft = `${file}.${process.pid}.tmp`
  try {
    writeFileSync(draft, `${randomBytes(32).toString('base64')}\n`, { mode: 0o600, flush: true })
    linkSync(draft, file)
  } catch (error) {
    if (codeOf(error) !== 'EEXIST') throw error
  } finally {
    rmSync(draft, { force: true })
  }
}
