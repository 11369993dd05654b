import { ENGINE, SCREEN } from '#packages/engine'
import { fileBlock, listOf, part } from './markdown.ts'
import { type ReadSource, SDK_SOURCE } from './sources.ts'

/** Each module of the engine’s that an extension may import, with its types. */
export function importsText(read: ReadSource): string {
  const rows = [
    ...ENGINE.map((module) => ({ ...module, where: 'its engine and functions' })),
    ...SCREEN.map((module) => ({ ...module, where: 'its screen' })),
  ]
  return [
    'Beside its own files, an extension imports these modules of the engine by name, and nothing else of it. Each is the engine’s own code, shared with it: served in its child, or handed to its screen by the window, never copied in. Its engine and functions also import modules of Node.js, such as `node:fs`, `node:path`, `node:crypto`, `node:timers` and `node:url`. Its screen imports `react`, which the window has.',
    listOf(
      rows.map(({ name, where, says, names }) => {
        return `\`${name}\` (${where}): ${says}. Its names: ${names.join(', ')}.`
      }),
    ),
    'Their types follow whole, as `read_back` checks against them. The SDK’s stand above.',
    ...rows
      .filter(({ types }) => types !== SDK_SOURCE)
      .map(({ name, types }) => part(`${name} (${types})`, fileBlock(types, read(types)))),
  ].join('\n\n')
}
