import { type Container, CssSyntaxError, Declaration, parse, type Root, Rule } from 'postcss'
import { present, TessaryError } from '#packages/contracts'
import { NEUTRAL } from './neutral-tokens.ts'

/*
 * `src/tokens.css`: the variables that every screen of a design shares. Its `:root` block has the
 * light values, its `[data-theme="dark"]` block the dark ones. Blocks inside at-rules are the
 * author’s own affair and never count.
 */

/** A design’s variable, with its name as CSS writes it: "--ink". */
export interface TokenVar {
  name: string
  light: string
  /** Only when the dark block declares it. */
  dark?: string
  /** What it is for, from the comment behind it on its line. */
  about?: string
}

/** The light block’s variables, then those that only the dark one has. A broken sheet has none. */
export function readVars(css: string): TokenVar[] {
  let sheet: Root
  try {
    sheet = parse(css)
  } catch {
    return []
  }
  const tokens = variablesIn(lightBlock(sheet)).map(
    (variable): TokenVar =>
      present({ name: variable.prop, light: variable.value.trim(), about: commentAfter(variable) }),
  )
  // Of two light variables with one name, the first is the one that counts.
  const byName = new Map(tokens.toReversed().map((token) => [token.name, token]))
  for (const variable of variablesIn(darkBlock(sheet))) {
    const name = variable.prop
    const dark = variable.value.trim()
    const token = byName.get(name)
    if (token) token.dark = dark
    else {
      const darkOnly: TokenVar = present({ name, light: dark, dark, about: commentAfter(variable) })
      byName.set(name, darkOnly)
      tokens.push(darkOnly)
    }
  }
  return tokens
}

/** The first thing wrong with the sheet’s form, if any. */
export function tokenProblems(css: string): string[] {
  let sheet: Root
  try {
    sheet = parseSheet(css)
  } catch (error) {
    return [(error as Error).message]
  }
  const light = lightBlock(sheet)
  if (!light) return ['src/tokens.css needs a :root { … } block with the light values.']
  const dark = darkBlock(sheet)
  if (!dark) {
    return [
      'src/tokens.css needs a [data-theme="dark"] { … } block with the dark values of the same names.',
    ]
  }
  const lightNames = new Set(variablesIn(light).map(({ prop }) => prop))
  const darkOnly = variablesIn(dark).flatMap(({ prop }) => (lightNames.has(prop) ? [] : [prop]))
  if (darkOnly.length === 0) return []
  return [
    `src/tokens.css: the dark block has ${darkOnly.join(', ')}, which the light block doesn’t; give every dark name a light value too.`,
  ]
}

/**
 * The sheet with one variable set, all else as it was written. An empty sheet begins as the default
 * one. The values are written as they are: check the sheet afterwards.
 */
export function setVar(
  css: string,
  name: string,
  { light, dark }: { light?: string; dark?: string },
): string {
  const prop = name.startsWith('--') ? name : `--${name}`
  if (!/^--[\p{L}\p{N}_-]+$/u.test(prop)) {
    throw new TessaryError('A token’s name has only letters, digits, hyphens and underscores.', {
      status: 400,
    })
  }
  const sheet = parseSheet(css.trim() ? css : NEUTRAL)
  if (light !== undefined) {
    setIn(lightBlock(sheet) ?? newBlock(sheet, ':root'), prop, light)
  }
  if (dark !== undefined) {
    setIn(darkBlock(sheet) ?? newBlock(sheet, '[data-theme="dark"]'), prop, dark)
  }
  return sheet.toString()
}

function setIn(block: Rule, prop: string, value: string) {
  const variable = variablesIn(block).find((declared) => declared.prop === prop)
  if (variable) variable.value = value
  else block.append(new Declaration({ prop, value }))
}

function newBlock(sheet: Root, selector: string) {
  const block = new Rule({ selector, raws: { between: ' ' } })
  sheet.append(block)
  return block
}

function parseSheet(css: string): Root {
  try {
    return parse(css)
  } catch (error) {
    if (!(error instanceof CssSyntaxError)) throw error
    throw new TessaryError(
      `src/tokens.css isn’t valid CSS: ${error.reason} on line ${error.line}`,
      { status: 400 },
    )
  }
}

function lightBlock(sheet: Root) {
  return ruleNodes(sheet).find(({ selector }) => [':root', 'html'].includes(selector.trim()))
}

function darkBlock(sheet: Root) {
  const dark = /^(?::root|html)?\[data-theme=(["']?)dark\1\]$/
  return ruleNodes(sheet).find(({ selector }) => dark.test(selector.replace(/\s/g, '')))
}

function ruleNodes(sheet: Root) {
  return sheet.nodes.filter((node) => node.type === 'rule')
}

function variablesIn(block: Container | undefined): Declaration[] {
  const nodes = block?.nodes ?? []
  return nodes.filter((node) => node.type === 'decl').filter(({ prop }) => prop.startsWith('--'))
}

function commentAfter(variable: Declaration) {
  const next = variable.next()
  if (next?.type !== 'comment') return undefined
  const sameLine = next.source?.start?.line === variable.source?.end?.line
  return sameLine && next.text.trim() ? next.text.trim() : undefined
}
