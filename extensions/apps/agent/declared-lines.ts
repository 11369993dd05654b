import type { Declaration } from '#packages/engine'
import type { ManifestFunction } from '#packages/extension-sdk/src/types.ts'
import { pagesOf } from '../engine/mine/pages-of.ts'
import { notReadLine } from '../engine/texts.ts'
import { logoLine } from './logo-line.ts'

/** What an extension declares, or why it doesn’t, with the lines of its checks under it. */
export function declaredLines(folder: string, declared: Declaration, checks: string[]): string {
  if (!declared.ok) return [notReadLine(declared.line), ...checks].join('\n')
  const { identity, functions, engine, storage } = declared.manifest
  const { name, id, logo } = identity ?? {}
  const pages = pagesOf(folder, '').map(({ file }) => file)
  return [
    `It reads: ${plain(name) || 'no name yet'} (${plain(id) || 'no id yet'}).`,
    `Functions: ${functions.map(functionWords).join('; ') || 'none'}.`,
    `Routes: ${engine?.routes.join(', ') || 'none'}. Reaches the internet: ${engine?.network ? 'yes' : 'no'}.`,
    `Pages: ${pages.sort().join(', ') || 'none'}.`,
    `Its places: ${JSON.stringify(storage ?? {})}.`,
    logoLine(logo),
    ...checks,
  ].join('\n')
}

function functionWords({ name, tier, effect, says }: ManifestFunction) {
  const does = effect.join(' ') || 'no effect'
  return `${name} (${tier || 'no tier'}, ${does}): ${plain(says).replace(/\.$/, '')}`
}

/** On one line: each line is read back by its beginning. */
function plain(text: unknown) {
  return typeof text === 'string' ? text.replace(/\s+/g, ' ').trim() : ''
}
