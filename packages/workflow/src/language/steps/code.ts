import {
  type GraphValue,
  HELPER_PLANS,
  HELPERS,
  type HelperWord,
  type NodeBody,
} from '../../graph.ts'
import type {
  CallExpression,
  CompileContext,
  Expression,
  ObjectExpression,
  WalkPosition,
} from '../context.ts'
import { report } from '../report.ts'
import { entries } from '../values/entries.ts'
import { listOf, readValue } from '../values/read-value.ts'
import { either } from '../words.ts'
import { fixedString } from './fixed-string.ts'
import { MODEL_PICK } from './llm.ts'

const OPTIONS = ['helper', 'project', 'branch', 'says', 'sees', 'model']
const SHAPE =
  // biome-ignore lint/suspicious/noTemplateCurlyInString: it shows templates as a program has them
  "code takes one object: write code({ helper: 'claude', project: 'quillmoor-web', branch: `auto/${issue.number}`, says: `Fix this: ${issue.title}` })"
const NO_BRANCH = 'a helper that writes needs a branch: say branch'
const NEEDS = {
  helper: "code needs helper: add helper: 'claude' or helper: 'codex'",
  project:
    "code needs project: add project: the name of one of Code's projects, as in project: 'quillmoor-web'",
  branch: NO_BRANCH,
  says: 'code needs says: add says: what the helper is asked to do',
}

/** A coding helper’s work on a branch of its own. */
export function codeBody(
  context: CompileContext,
  call: CallExpression,
  where: WalkPosition,
): Extract<NodeBody, { kind: 'code' }> | undefined {
  if (context.owner === 'inbox') {
    const why = "a coding helper's work is an automation's"
    return report(context, call, `A rule shapes, suggests or acts, and writes nothing: ${why}`)
  }
  const [given, ...more] = call.arguments
  if (given?.type !== 'ObjectExpression' || more.length > 0) return report(context, call, SHAPE)
  const properties = entries(context, given)
  if (!properties) return undefined

  const before = context.problems.length
  for (const [key, { key: node }] of properties) {
    if (OPTIONS.includes(key)) continue
    const options = 'helper, project, branch, says, sees and model'
    report(context, node, `code has no option ${key}: its options are ${options}`)
  }
  const needed = (name: keyof typeof NEEDS) =>
    properties.get(name)?.value ?? missing(context, given, name)
  const [helperNode, projectNode, branchNode, saysNode] = [
    needed('helper'),
    needed('project'),
    needed('branch'),
    needed('says'),
  ]
  const helper = helperNode && helperOf(context, helperNode, where)
  const project = projectNode && projectOf(context, projectNode, where)
  const branch = branchNode && branchOf(context, branchNode, where)
  const says = saysNode && readValue(context, saysNode, where)
  const seesNode = properties.get('sees')?.value
  const sees = seesNode ? listOf(context, seesNode, where, "code's sees") : null
  const modelNode = properties.get('model')?.value
  const model = modelNode && codeModel(context, modelNode, where, helper)
  if (context.problems.length > before) return undefined
  if (!helper || !project || !branch || !says || sees === undefined) return undefined
  return { kind: 'code', helper, project, branch, says, sees, ...(model && { model }) }
}

function missing(context: CompileContext, given: ObjectExpression, name: keyof typeof NEEDS) {
  return report(context, given, NEEDS[name])
}

function helperOf(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): HelperWord | undefined {
  const words = fixedString(value, where)
  if (words === 'claude' || words === 'codex') return words
  const fix = "write helper: 'claude'"
  return report(context, value, `helper is 'claude' or 'codex', written as it is: ${fix}`)
}

function projectOf(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
): string | undefined {
  const project = fixedString(value, where)?.trim()
  if (!project) {
    const fix =
      "write the name of one of Code's projects as a plain string, as in project: 'quillmoor-web'"
    return report(context, value, `project is fixed when the program is written: ${fix}`)
  }
  if (!/^[/~.]|[/\\]/.test(project)) return project
  const name = project.split(/[/\\]/).findLast((part) => part !== '') ?? 'quillmoor-web'
  const fix = `write its name, as in project: '${name}'`
  return report(context, value, `project names one of Code's projects, never a path: ${fix}`)
}

function branchOf(
  context: CompileContext,
  written: Expression,
  where: WalkPosition,
): GraphValue | undefined {
  const value = readValue(context, written, where)
  if (value?.kind !== 'literal') return value
  if (typeof value.value === 'string' && value.value.trim() !== '') return value
  return report(context, written, `${NO_BRANCH} as text, as in branch: 'auto/fix'`)
}

/** A model on the helper’s own plan. */
function codeModel(
  context: CompileContext,
  value: Expression,
  where: WalkPosition,
  helper: HelperWord | undefined,
): string | undefined {
  const plan = HELPER_PLANS[helper ?? 'claude']
  const orLeave = 'or leave model out for its default'
  const model = fixedString(value, where)?.trim()
  if (!model) {
    const fix = `write it as a plain string on the helper's plan, as in model: '@${plan}/…', ${orLeave}`
    return report(context, value, `A helper's model is fixed when the program is written: ${fix}`)
  }
  if (!MODEL_PICK.test(model)) {
    const fix = `write model: '@${plan}/${model.replace(/^@+/, '')}', ${orLeave}`
    return report(
      context,
      value,
      `A helper's model is picked on its plan, as @${plan}/model: ${fix}`,
    )
  }
  if (!helper) return model

  const slash = model.indexOf('/')
  const id = model.slice(slash + 1)
  if (model.slice(1, slash) !== plan) {
    const fix = `write model: '@${plan}/${id}', or pick the helper that runs it`
    return report(context, value, `${HELPERS[helper]} runs its own models, on ${plan}: ${fix}`)
  }
  const models = context.known.models?.code?.[helper].models ?? []
  if (models.length === 0 || models.includes(id)) return model
  const fix = `write one of ${either(models.map((each) => `'@${plan}/${each}'`))}, ${orLeave}`
  return report(context, value, `${HELPERS[helper]} has no model ${id}: ${fix}`)
}
