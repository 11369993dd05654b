import type { Declaration } from 'postcss'
import { lineCounter } from '#packages/contracts'
import { cssPlace, declarationsIn, sheetOf } from './sheets.ts'
import type { Source } from './source.ts'

/** Of each file. Whoever mends these finds the others beside them. */
const MOST = 6

/** Left and right where a page that reads right to left needs start and end. */
export function oneDirectionProblems(source: Source): string[] {
  return (source.kind === 'css' ? sidesInCss(source) : sidesInCode(source)).slice(0, MOST)
}

function sidesInCss({ path, text }: Source) {
  return declarationsIn(sheetOf(text)).flatMap((declaration) => {
    const pair = bothWays(declaration)
    if (!pair) return []
    const [physical, logical] = pair
    return [
      `${cssPlace(path, declaration)}: ${physical} is written for one direction; use ${logical} so it reads right to left too.`,
    ]
  })
}

/** What is written for one direction, and what for both. */
function bothWays({ prop, value }: Declaration): [written: string, logical: string] | undefined {
  const property = prop.toLowerCase()
  if (property === 'left') return [property, 'inset-inline-start']
  if (property === 'right') return [property, 'inset-inline-end']
  if (/^(?:margin|padding|border)-(?:left|right)(?:-|$)/.test(property)) {
    const logical = property.replace('-left', '-inline-start').replace('-right', '-inline-end')
    return [property, logical]
  }
  if (!/^(?:left|right)$/i.test(value)) return undefined
  const declaration = `${property}: ${value}`
  if (property === 'text-align') return [declaration, 'text-align: start or end']
  if (property !== 'float' && property !== 'clear') return undefined
  return [declaration, `${property}: inline-start or inline-end`]
}

const PROPERTY = /(?:(?:margin|padding|border)(?:Left|Right)[A-Za-z]*|left|right)/.source
const SIDE = /(?:textAlign|float)\s*:\s*(?<quote>["'`])(?<side>left|right)\k<quote>/.source
const WRITTEN = new RegExp(`\\b(?:(?<property>${PROPERTY})\\s*:|${SIDE})`, 'g')

function sidesInCode({ path, code }: Source) {
  const lineAt = lineCounter(code)
  return [...code.matchAll(WRITTEN)].flatMap(({ index, groups: { property, side } = {} }) => {
    if (property && !inStyle(code, index)) return []
    return [
      `${path}:${lineAt(index)}: ${property ?? side} is written for one direction; use its logical name (marginInlineStart, insetInlineEnd, textAlign: 'start') so it reads right to left too.`,
    ]
  })
}

/** Whether a property that stands there seems to be one of an element’s style. */
export function inStyle(code: string, at: number): boolean {
  return /style|=\{\{|\{\s*$/.test(code.slice(Math.max(0, at - 200), at))
}
