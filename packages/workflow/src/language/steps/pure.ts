import type { AnyNode, ArrowFunctionExpression, Pattern, Statement } from 'acorn'
import type { CompileContext, Node } from '../context.ts'
import { report } from '../report.ts'
import { children } from '../tree.ts'

const GLOBALS = [
  'JSON',
  'Math',
  'String',
  'Number',
  'Boolean',
  'Array',
  'Object',
  'Date',
  'RegExp',
  'parseInt',
  'parseFloat',
  'isNaN',
  'isFinite',
]
const KNOWN = new Set([...GLOBALS, 'undefined', 'NaN', 'Infinity'])

const NOT_ASYNC = "compute's function is not async: remove async"
const INSIDE = "inside compute's function"
const NO_AWAIT = `await is not allowed ${INSIDE}: pass the result in as a value, as in compute((read) => …, await read)`

interface Scope {
  own: Set<string>
  outer?: Scope
}

interface Check {
  context: CompileContext
  /** Names from outside are told once each. */
  told: Set<string>
}

/** Reports whatever compute’s function reaches beside its parameters and the plain globals. */
export function checkPure(context: CompileContext, given: ArrowFunctionExpression): void {
  arrow({ context, told: new Set() }, given)
}

function arrow(check: Check, given: ArrowFunctionExpression, outer?: Scope): undefined {
  if (given.async) report(check.context, given, NOT_ASYNC)
  const scope = within(outer, given.params.flatMap(boundBy))
  for (const param of given.params) pattern(check, param, scope)
  visit(check, given.body, scope)
}

function visit(check: Check, node: AnyNode, scope: Scope): undefined {
  const each = (nodes: readonly (AnyNode | null | undefined)[], inner = scope): undefined => {
    for (const next of nodes) if (next) visit(check, next, inner)
  }
  const refusal = refusalOf(node, check.context)
  if (refusal) return report(check.context, node, refusal)

  switch (node.type) {
    case 'Identifier':
      return use(check, node, node.name, scope)
    case 'ArrowFunctionExpression':
      return arrow(check, node, scope)
    case 'BlockStatement':
      return each(node.body, within(scope, declaredIn(node.body)))
    case 'SwitchStatement': {
      each([node.discriminant])
      const declared = declaredIn(node.cases.flatMap(({ consequent }) => consequent))
      return each(node.cases, within(scope, declared))
    }
    case 'VariableDeclaration':
      for (const { id, init } of node.declarations) {
        pattern(check, id, scope)
        each([init])
      }
      return
    case 'ForStatement':
    case 'ForInStatement':
    case 'ForOfStatement': {
      const head = node.type === 'ForStatement' ? node.init : node.left
      const declared = head?.type === 'VariableDeclaration' ? declaredIn([head]) : []
      return each(children(node), within(scope, declared))
    }
    case 'CatchClause': {
      const inner = within(scope, node.param ? boundBy(node.param) : [])
      if (node.param) pattern(check, node.param, inner)
      return each([node.body], inner)
    }
    case 'MemberExpression':
      return each([node.object, node.computed ? node.property : null])
    case 'Property':
      return each([node.computed ? node.key : null, node.value])
    case 'LabeledStatement':
      return each([node.body])
    case 'BreakStatement':
    case 'ContinueStatement':
      return
    default:
      return each(children(node))
  }
}

/** What isn’t allowed whatever it holds; nothing inside it is reported. */
function refusalOf(node: AnyNode, { source }: CompileContext): string | undefined {
  switch (node.type) {
    case 'ThisExpression':
      return `this is not allowed ${INSIDE}: use its parameters`
    case 'AwaitExpression':
      return NO_AWAIT
    case 'ForOfStatement':
      return node.await ? NO_AWAIT : undefined
    case 'FunctionExpression':
    case 'FunctionDeclaration':
      return `Write the functions ${INSIDE} as arrow functions: (value) => …`
    case 'ClassExpression':
    case 'ClassDeclaration':
      return `A class is not allowed ${INSIDE}: use plain objects`
    case 'ImportExpression':
      return `import is not allowed ${INSIDE}: it works only on the values given to it`
    case 'BinaryExpression':
      // It is parsed as a module and runs as a script, where this hides the rest of the line, and
      // with it whatever ends there.
      return node.operator === '<' && source.startsWith('<!--', node.right.start - 1)
        ? `<!-- begins a comment ${INSIDE}: put a blank after the <`
        : undefined
    case 'MetaProperty':
      return `${node.meta.name}.${node.property.name} is not allowed ${INSIDE}`
    default:
      return undefined
  }
}

/** Walks a binding pattern: its names are no uses, its defaults and computed keys are values. */
function pattern(check: Check, node: Pattern, scope: Scope): undefined {
  switch (node.type) {
    case 'Identifier':
      return
    case 'ObjectPattern':
      for (const entry of node.properties) {
        if (entry.type === 'Property' && entry.computed) visit(check, entry.key, scope)
        pattern(check, entry.type === 'Property' ? entry.value : entry.argument, scope)
      }
      return
    case 'ArrayPattern':
      for (const element of node.elements) if (element) pattern(check, element, scope)
      return
    case 'RestElement':
      return pattern(check, node.argument, scope)
    case 'AssignmentPattern':
      pattern(check, node.left, scope)
      return visit(check, node.right, scope)
    default:
      return visit(check, node, scope)
  }
}

function use({ context, told }: Check, node: Node, name: string, scope: Scope): undefined {
  if (KNOWN.has(name) || told.has(name) || has(scope, name)) return
  told.add(name)
  const binding = context.names.get(name)?.binding
  if (!binding) {
    const allowed = `${GLOBALS.slice(0, -1).join(', ')} or ${GLOBALS.at(-1)}`
    const fix = `use only its parameters, its own consts, literals, and ${allowed}`
    return report(context, node, `compute's function uses ${name}, which it may not: ${fix}`)
  }
  const value = binding.kind === 'node' ? `await ${name}` : name
  const fix = `take it as a parameter and pass it in, as in compute((${name}) => …, ${value})`
  return report(context, node, `compute's function uses ${name}, which is not its own: ${fix}`)
}

function within(outer: Scope | undefined, names: readonly string[]): Scope {
  return { own: new Set(names), outer }
}

function has(scope: Scope, name: string): boolean {
  for (let at: Scope | undefined = scope; at; at = at.outer) if (at.own.has(name)) return true
  return false
}

/** The names that a binding pattern binds. */
function boundBy(node: Pattern): string[] {
  switch (node.type) {
    case 'Identifier':
      return [node.name]
    case 'ObjectPattern':
      return node.properties.flatMap((entry) =>
        boundBy(entry.type === 'Property' ? entry.value : entry.argument),
      )
    case 'ArrayPattern':
      return node.elements.flatMap((element) => (element ? boundBy(element) : []))
    case 'RestElement':
      return boundBy(node.argument)
    case 'AssignmentPattern':
      return boundBy(node.left)
    default:
      return []
  }
}

/** The names that statements declare directly. */
function declaredIn(statements: readonly Statement[]): string[] {
  return statements.flatMap((statement) => {
    if (statement.type === 'VariableDeclaration') {
      return statement.declarations.flatMap(({ id }) => boundBy(id))
    }
    return statement.type === 'FunctionDeclaration' || statement.type === 'ClassDeclaration'
      ? [statement.id.name]
      : []
  })
}
