import type { NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { fixedString } from './fixed-string.ts'

const OPTIONS = ['python', 'node', 'file', 'code', 'input', 'packages', 'network']
const SHAPE =
  "run takes one object: write run({ python: 'scripts/fetch.py', input: … }), or run({ node: true, code: '…' })"
/** A package as pip writes it: "requests", "pillow>=10". */
const PACKAGE = /^[A-Za-z0-9][A-Za-z0-9._-]*(\[[A-Za-z0-9,._-]+\])?([<>=!~]=?[A-Za-z0-9.*+-]+)?$/

export function runBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'run' }> | undefined {
  const [given, ...more] = call.arguments
  if (given?.type !== 'ObjectExpression' || more.length > 0) return report(context, call, SHAPE)
  const properties = entries(context, given)
  if (!properties) return undefined

  const before = context.problems.length
  for (const [key, { key: node }] of properties) {
    if (OPTIONS.includes(key)) continue
    const options = 'python, node, file, code, input, packages and network'
    report(context, node, `run has no option ${key}: its options are ${options}`)
  }
  const nodeProperty = properties.get('node')
  const scriptProperty = properties.get('python') ?? nodeProperty
  if (!scriptProperty) {
    const fix = "write python: 'scripts/fetch.py' or node: 'scripts/fetch.mjs'"
    return report(context, given, `run needs the script's language: ${fix}`)
  }
  if (nodeProperty && scriptProperty !== nodeProperty) {
    const fix = 'write python or node, not both'
    return report(context, nodeProperty.key, `A script is in one language: ${fix}`)
  }

  const language = scriptProperty === nodeProperty ? 'node' : 'python'
  const script = scriptOf(context, properties, scriptProperty.value, language, where)
  const inputProperty = properties.get('input')
  const input = inputProperty ? readValue(context, inputProperty.value, where) : null
  const packagesProperty = properties.get('packages')
  const packages = packagesProperty ? packagesOf(context, packagesProperty.value) : []
  if (packagesProperty && language === 'node' && packages.length > 0) {
    const fix = 'a Node script uses what Node has, so remove packages'
    report(context, packagesProperty.key, `packages are for a Python script: ${fix}`)
  }
  const network = networkOf(context, properties.get('network')?.value)
  if (context.problems.length > before || input === undefined) return undefined
  return { kind: 'run', language, ...script, input, packages, network }
}

type Script = Record<'file' | 'code', string | null>

/** The script’s file or its text; whatever is refused is reported and null. */
function scriptOf(
  context: CompileContext,
  written: NonNullable<ReturnType<typeof entries>>,
  value: Expression,
  language: 'python' | 'node',
  where: WalkPosition,
): Script {
  const truth =
    value.type === 'Literal' && typeof value.value === 'boolean' ? value.value : undefined
  const file = written.get('file')
  const code = written.get('code')
  const script: Script = { file: null, code: null }

  if (truth === false) {
    const fix = `write ${language}: 'scripts/…', or ${language}: true with file or code`
    report(context, value, `${language}: false runs nothing: ${fix}`)
  } else if (truth === undefined) script.file = fixedPath(context, value, where)
  else if (!file && !code) {
    const fix = `write ${language}: 'scripts/…', or add file: '…' or code: '…'`
    report(context, value, `run needs the script: ${fix}`)
  }

  if (file && truth === undefined) {
    const fix = `keep ${language}: '…' or file: '…'`
    report(context, file.key, `The script's file is given twice: ${fix}`)
  } else if (file) script.file = fixedPath(context, file.value, where)

  if (code && (file || truth === undefined)) {
    report(context, code.key, 'A script is a file or its code, not both: keep file or code')
  } else if (code) script.code = codeOf(context, code.value, where)
  return script
}

function fixedPath(context: CompileContext, value: Expression, where: WalkPosition): string | null {
  const path = fixedString(value, where)?.trim()
  const problem = pathProblem(path)
  if (problem) report(context, value, problem)
  return problem ? null : (path ?? null)
}

function pathProblem(path: string | undefined): string | undefined {
  if (path === undefined) {
    const fix = "write it as a plain string, as in 'scripts/fetch.py'"
    return `A script's file is fixed when the program is written: ${fix}`
  }
  if (path === '') {
    const fix = "write its path in the automation's folder, as in 'scripts/fetch.py'"
    return `The script's file is empty: ${fix}`
  }
  if (/^[/~]/.test(path)) {
    const name = path.slice(path.lastIndexOf('/') + 1)
    const fix = `write its path inside the automation's folder, as in 'scripts/${name}'`
    return `A script is a file of this automation: ${fix}`
  }
  if (!path.split('/').includes('..')) return undefined
  const fix = "write a path inside it, as in 'scripts/fetch.py'"
  return `${path} climbs out of the automation's folder with ..: ${fix}`
}

function codeOf(context: CompileContext, value: Expression, where: WalkPosition): string | null {
  const code = fixedString(value, where)
  if (code !== undefined && code.trim() !== '') return code
  const fix = 'write it as a plain string, and give it values from the run with input'
  report(context, value, `A script's code is fixed when the program is written: ${fix}`)
  return null
}

function packagesOf(context: CompileContext, value: Expression): string[] {
  if (value.type !== 'ArrayExpression') {
    const fix = "write packages: ['requests']"
    report(context, value, `packages is a list of plain names: ${fix}`)
    return []
  }
  return value.elements.flatMap((element) => {
    const name = plainString(element)?.trim()
    if (name !== undefined && PACKAGE.test(name)) return [name]
    const such = "such as 'requests' or 'pillow>=10'"
    report(context, element ?? value, `Each package is a plain name as pip writes it, ${such}`)
    return []
  })
}

function networkOf(context: CompileContext, value: Expression | undefined): boolean {
  if (!value) return false
  if (value.type === 'Literal' && typeof value.value === 'boolean') return value.value
  const fix = 'write network: true for a script that reaches the web'
  report(context, value, `network is true or false, written as it is: ${fix}`)
  return false
}
