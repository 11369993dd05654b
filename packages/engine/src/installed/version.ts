import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { readPlainFile } from '#packages/os'
import { recordOf } from './values.ts'

const MOST = 1_000_000

/** The version that an extension’s package.json gives, when it is one. */
export async function versionOf(dir: string): Promise<string | undefined> {
  try {
    const json = await text(readPlainFile(join(dir, 'package.json'), MOST))
    const { version } = recordOf(JSON.parse(json))
    return typeof version === 'string' && /^[\w.+-]{1,32}$/.test(version) ? version : undefined
  } catch {
    return undefined
  }
}
