import { basename, extname } from 'node:path'
import { present } from '#packages/contracts'
import { shownPath } from '#packages/os'
import { projectOf } from '../store/references.ts'
import type { DesignProject, Reference } from '../types/project.ts'
import type { AboutView } from '../types/views.ts'
import { aboutOf, refsOn } from './about.ts'
import { hostOf, isFile } from './paths.ts'

/** What a design is about, as its screens show it. */
export function aboutView(project: DesignProject): AboutView {
  const { kind, folder, project: code, line } = aboutOf(project)
  return present<AboutView>({
    kind,
    folder: folder && shownPath(folder),
    place: folder ? basename(folder) : code && (line ?? code),
    project: code,
    line,
    refs: refsOn(project).map((reference, i) =>
      present({
        i,
        ...reference,
        name: referenceName(reference),
        src: reference.kind === 'photo' ? `/design/projects/${project.id}/about/${i}` : undefined,
      }),
    ),
  })
}

function referenceName({ kind, ref, line }: Reference) {
  if (kind === 'design') return projectOf(ref)?.name ?? line ?? 'A design'
  if (line) return line
  if (kind === 'link') return hostOf(ref)
  if (kind === 'project') return ref
  return kind === 'photo' ? basename(ref, extname(ref)) : basename(ref)
}

/** The file of the reference at that place, when it is a photo that is still there. */
export function refPicture(project: DesignProject, i: number): string | undefined {
  const reference = refsOn(project)[i]
  return reference?.kind === 'photo' && isFile(reference.ref) ? reference.ref : undefined
}
