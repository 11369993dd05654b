import { fewerTriangles } from './fewer-triangles.ts'
import { withParts } from './parts.ts'
import { triangleFile } from './triangle-file.ts'

/** What is worked out on a thread, by name. */
export const GLB_JOBS = { fewerTriangles, triangleFile, withParts }
