import { fewerTriangles } from './fewer-triangles.ts'
import { glbOfObjFiles } from './obj-files.ts'
import { withParts } from './parts.ts'
import { triangleFile } from './triangle-file.ts'

/** What is worked out on a thread, by name. */
export const GLB_JOBS = { fewerTriangles, glbOfObjFiles, triangleFile, withParts }
