import { join } from 'node:path'
import { textIn } from '../../folder/write-changed.ts'
import { componentsOf, type DesignComponent } from '../../scaffold/components.ts'
import type { ScreenRow } from '../../types/rows.ts'

export type ShownScreen = Pick<ScreenRow, 'screen' | 'file' | 'name'>

/** How a design’s screens use what they share. */
export interface Usage {
  components: DesignComponent[]
  /** Uses of each variable in components and screens; a screen’s own CSS doesn’t count. */
  count: ReadonlyMap<string, number>
  /** By variable, the ids of the screens that show it, whatever it takes. */
  on: ReadonlyMap<string, ReadonlySet<string>>
  /** By screen id: its source alone, and with its CSS and every component that it reaches. */
  source: ReadonlyMap<string, string>
  reach: ReadonlyMap<string, string>
}

const USED = /\bvar\(\s*(--[\w-]+)/g

export function usage(dir: string, screens: readonly ShownScreen[]): Usage {
  const components = componentsOf(dir)
  const texts = new Map(components.map((one) => [one.name, `${one.source}\n${one.cssText}`]))
  const source = new Map(screens.map(({ screen, file }) => [screen, fileText(dir, file)]))
  const reach = new Map(
    screens.map(({ screen, file }) => {
      const own = source.get(screen) ?? ''
      const css = fileText(dir, file.replace(/\.tsx$/, '.css'))
      return [screen, [own, css, ...reachedTexts(own, texts)].join('\n')]
    }),
  )
  const count = new Map<string, number>()
  for (const text of [...texts.values(), ...source.values()]) {
    for (const [, name = ''] of text.matchAll(USED)) count.set(name, (count.get(name) ?? 0) + 1)
  }
  const on = new Map<string, Set<string>>()
  for (const [screen, text] of reach) {
    for (const [, name = ''] of text.matchAll(USED)) {
      on.set(name, (on.get(name) ?? new Set()).add(screen))
    }
  }
  return { components, count, on, source, reach }
}

function fileText(dir: string, file: string) {
  return textIn(join(dir, file)) ?? ''
}

/** The texts of the components that a screen imports, and of those that they import. */
function reachedTexts(screen: string, texts: ReadonlyMap<string, string>): string[] {
  const componentNames = new Set(imported(screen, '../components/'))
  for (const name of componentNames) {
    for (const next of imported(texts.get(name) ?? '', './')) componentNames.add(next)
  }
  return [...componentNames].map((name) => texts.get(name) ?? '')
}

/** Names imported from there: `import { Card } from '../components/Card'`. */
export function imported(text: string, from: './' | '../components/'): string[] {
  const imports = text.matchAll(/\bfrom\s*(["'])([^"'\n]+)\1/g)
  return [...imports].flatMap(([, , path = '']) => {
    const name = path.startsWith(from) ? path.slice(from.length).replace(/\.tsx$/, '') : ''
    return /^\w+$/.test(name) ? [name] : []
  })
}
