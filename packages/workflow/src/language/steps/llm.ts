/*
 * Compiles an `llm` call into a node with a prompt and optional return fields, model and files.
 * Options arrive through optionsOf, and each is read by a helper with its own rules before llmBody
 * decides whether the node can be built. The prompt and files may hold values from the run, but
 * the return types and the model must be known at compile time. An option left out becomes null,
 * whereas a refused one is undefined and stops the node.
 */
import type { FieldType, GraphValue, Named, NodeBody } from '../../graph.ts'
import type { CallExpression, CompileContext, Expression, WalkPosition } from '../context.ts'
import { report } from '../report.ts'
import { plainString } from '../syntax.ts'
import { entries } from '../values/entries.ts'
import { readValue } from '../values/read-value.ts'
import { fixedString } from './fixed-string.ts'
import { optionsOf } from './options.ts'

type LlmBody = Extract<NodeBody, { kind: 'llm' }>

/**
 * These are the exact strings a program writes as types. The message in returnsOf spells the same
 * list out by hand, so a new type has to be added in both places.
 */
const FIELD_TYPES = ['string', 'number', 'boolean', 'string[]', 'number[]'] satisfies FieldType[]

/** A model on its provider: "@openrouter/z-ai/glm-5.2". */
export const MODEL_PICK = /^@[a-z0-9-]+\/\S+$/

export function llmBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): LlmBody | undefined {
  const options = optionsOf(context, call, 'llm')
  if (!options) return undefined
  const optionNode = (name: string) => options.get(name)?.value
  const [promptNode, returnsNode, modelNode, filesNode] = [
    'prompt',
    'returns',
    'model',
    'files',
  ].map(optionNode)

  const prompt = promptNode && readValue(context, promptNode, where)
  // Null is a valid answer here and in the two lines below, so the test afterwards compares with
  // undefined rather than for truth.
  const returns = returnsNode ? returnsOf(context, returnsNode) : null
  const model = modelNode ? llmModel(context, modelNode, where) : null
  const files = filesNode ? filesOf(context, filesNode, where) : null
  if (!prompt || returns === undefined || model === undefined || files === undefined) {
    return undefined
  }
  return { kind: 'llm', prompt, returns, model, files }
}

function returnsOf(context: CompileContext, value: Expression): Named<FieldType> | undefined {
  if (value.type !== 'ObjectExpression') {
    const fix = "write returns: { title: 'string' }"
    return report(context, value, `returns is an object of field names and types: ${fix}`)
  }
  const properties = entries(context, value)
  if (!properties) return undefined
  if (properties.size === 0) {
    const fix = "write returns: { title: 'string' }, or leave returns out to get text"
    return report(context, value, `returns needs at least one field: ${fix}`)
  }
  const fields = [...properties].map(([field, { value: type }]) => {
    // plainString is used without fixedString's lookup of consts, so a type has to be written in
    // place. Anything that isn't a plain string finds no match and is reported.
    const fieldType = FIELD_TYPES.find((each) => each === plainString(type))
    if (fieldType) return [field, fieldType] as const
    const types = "one of 'string', 'number', 'boolean', 'string[]' or 'number[]'"
    return report(context, type, `The type of ${field} is ${types}: write ${field}: 'string'`)
  })
  // A refused field leaves undefined in the list, and a single one refuses the whole object rather
  // than quietly dropping that field.
  return fields.includes(undefined)
    ? undefined
    : Object.fromEntries(fields.filter((field) => field !== undefined))
}

function llmModel(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): string | undefined {
  const words = fixedString(value, where)
  if (words === undefined) {
    const fix =
      "write model as a plain string, a model on its provider, as in model: '@openrouter/z-ai/glm-5.2'"
    return report(context, value, `A node's model is fixed when the program is written: ${fix}`)
  }
  // Spaces around the name are dropped before matching, because MODEL_PICK allows none after the
  // slash and must start at the @.
  const model = words.trim()
  if (model === '') {
    const fix = 'write a model on its provider, or leave model out to use the default'
    return report(context, value, `model is empty: ${fix}`)
  }
  if (MODEL_PICK.test(model)) return model
  const name = model.replace(/^@+/, '').replace(/^openrouter\//, '')
  const fix = `write model: '@openrouter/${name}', or leave model out to use the default`
  return report(context, value, `A model is picked on its provider, as @provider/model: ${fix}`)
}

/** What holds the paths of attached files. */
function filesOf(
  context: CompileContext,
  written: Expression,
  where: WalkPosition,
): GraphValue | undefined {
  const value = readValue(context, written, where)
  // What a step result or an item holds isn't checked here, so those pass as they are. An
  // undefined value is one that couldn't be read, and is handed on without a second message.
  switch (value?.kind) {
    case undefined:
    case 'result':
    case 'item':
      return value
    case 'list': {
      // An empty list passes, since every holds when there is nothing to test.
      if (value.items.every(mayBePath)) return value
      const fix = 'write a string, or a value from the run that holds a path'
      return report(context, written, `Each of llm's files is one path: ${fix}`)
    }
    case 'param': {
      const { name, path } = value
      const param = context.params.find((each) => each.name === name)
      // Only a param known not to be a list, used whole, is refused. A path into it reaches some
      // inner value whose shape isn't checked here, and a name not found among the params is let
      // through as well.
      if (param?.list !== false || path.length > 0) return value
      const fix = `write files: [${name}], or add list: true to its options`
      return report(context, written, `The param ${name} is not a list: ${fix}`)
    }
    // What lands here can't stand for a list, such as files: 'a.txt', where the path has to be
    // wrapped as ['a.txt'].
    default: {
      const fix =
        'write files: [path], or give a value that is a list, such as a list param or (await read).paths'
      return report(context, written, `llm's files are a list of paths: ${fix}`)
    }
  }
}

/**
 * Refuses what is plainly no path, such as the literal 3 or a nested list. Other kinds, such as a
 * result, pass because their content isn't known yet.
 */
function mayBePath(item: GraphValue): boolean {
  if (item.kind === 'literal') return typeof item.value === 'string'
  return item.kind !== 'list' && item.kind !== 'record'
}
