import { join } from 'node:path'
import { callAsDesign } from '../build/call-code.ts'
import { isBuiltHere } from '../build/last-place.ts'
import { codeProjectsIn } from '../build/places.ts'
import { nextNumber } from '../life/record.ts'
import { design } from '../store/design.ts'
import { root } from '../store/folders.ts'
import { patch } from '../store/projects.ts'
import { isReact } from '../store/rows.ts'
import type { DesignProject } from '../types/project.ts'
import { migrate } from '../workspace/migrate.ts'
import { hasOwnApp, MOVED, type MovedDesign } from '../workspace/move-in.ts'

/** By the names of the top’s files: the texts that Design last wrote there. */
const WRITTEN = 'top.written'

/** Brings the designs’ workspace up to date, and lists the versions that moving designs in made. */
export async function intoWorkspace() {
  const { e, h, projects } = design()
  // Its folders are those of the person’s own home.
  if (e.store.memory) return
  const byFolder = new Map<string, DesignProject>()
  for (const project of projects.all().filter(isReact)) {
    if (!byFolder.has(project.dir)) byFolder.set(project.dir, project)
  }
  const moved = await migrate(root(), {
    log: (line) => e.log(line),
    home: e.store.paths.home,
    written: {
      get: () => h.state.get<Record<string, string>>(WRITTEN, {}),
      set: (memo) => h.state.set(WRITTEN, memo),
    },
    next(folder) {
      const project = byFolder.get(folder)
      return project && nextNumber(project.id)
    },
    async stays(folder) {
      const project = byFolder.get(folder)
      if (project && isOthers(project)) return true
      // The person may have opened it in Code themselves.
      const dir = join(root(), folder)
      return hasOwnApp(dir) && (await codeProjectsIn(dir, callAsDesign)).length > 0
    },
  })
  for (const one of moved) {
    const project = byFolder.get(one.name)
    if (project) tell(project, one)
  }
}

/** Code may build the real app in that folder, and a draw that was cut is still to be undone. */
function isOthers(project: DesignProject): boolean {
  return Boolean(project.drawing) || isBuiltHere(project)
}

function tell({ id, name }: DesignProject, { version, shared }: MovedDesign) {
  const { e, history } = design()
  if (version) {
    const { n, sha } = version
    history.put({
      id: `${id}/v${n}`,
      project: id,
      n,
      sha,
      by: 'builtin',
      who: 'Design',
      line: MOVED,
      changes: [MOVED],
      screens: [],
      components: [],
      colours: false,
      at: e.store.now(),
    })
    patch(id, { version: n }, false)
  }
  if (shared.length === 0) return
  const names = new Intl.ListFormat('en-GB').format(shared)
  const are = shared.length === 1 ? 'is' : 'are'
  const text = `${MOVED}: ${names}, which this design added, ${are} now shared by every design.`
  if (!e.sessions.get(id)) e.sessions.open(id, { app: 'design', kind: 'design', title: name })
  e.sessions.add({ kind: 'note', session: id, text, shown: text })
}
