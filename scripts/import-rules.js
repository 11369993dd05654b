/**
 * A lint rule that keeps imports pointing one way: contracts ← packages ← apps ← engine. Apps and
 * connectors never import each other, and a screen takes only types from its own engine, so that
 * no engine code gets into the window.
 */
import { dirname, relative, resolve, sep } from 'node:path'

const PACKAGE = /^packages\/([^/]+)\//
const APP = /^((?:core|extensions|connectors)\/[^/]+)\//
const SCREEN = /^((?:core|extensions)\/[^/]+)\/ui\//

/** The path of what is imported, from the project's top; undefined for npm's and Node's own. */
function importedPath(top, file, source) {
  if (source.startsWith('#')) return `${source.slice(1)}/`
  if (source.startsWith('.')) return inProject(top, resolve(dirname(file), source))
}

const inProject = (top, path) => relative(top, path).split(sep).join('/')

function wrongWay(from, to, typesOnly) {
  const app = APP.exec(from)?.[1]
  const otherApp = APP.exec(to)?.[1]
  if (PACKAGE.test(from) && /^(core|extensions|connectors|engine|app)\//.test(to))
    return 'A package imports no app and no engine: pass the thing in, or move what is shared.'
  if (
    from.startsWith('packages/contracts/') &&
    PACKAGE.test(to) &&
    !to.startsWith('packages/contracts/')
  )
    return 'The contracts import nothing of ours.'
  if (app && otherApp && app !== otherApp && otherApp !== 'connectors/src')
    return 'Apps and connectors call each other’s functions by name, never by import.'
  const screen = SCREEN.exec(from)?.[1]
  if (screen && to.startsWith(`${screen}/engine/`) && !typesOnly)
    return 'A screen takes only types from its engine (`import type`).'
}

const oneWay = {
  create(context) {
    const top = resolve(import.meta.dirname, '..')
    const from = inProject(top, context.filename)
    const check = (node) => {
      const source = node.source?.value
      const to =
        typeof source === 'string' ? importedPath(top, context.filename, source) : undefined
      const typesOnly = node.importKind === 'type' || node.exportKind === 'type'
      const message = to && wrongWay(from, to, typesOnly)
      if (message) context.report({ node, message })
    }
    return {
      ImportDeclaration: check,
      ExportNamedDeclaration: check,
      ExportAllDeclaration: check,
      ImportExpression: check,
      TSImportType: check,
    }
  },
}

export default { meta: { name: 'imports' }, rules: { 'one-way': oneWay } }
