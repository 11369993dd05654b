import { notBuilt } from '../../not-built.ts'
import type { ExportedZip } from '../../types/share.ts'

/** An experiment’s place, runs and results in one zip; into Downloads, or the folder `to`. */
export async function exportZip(
  experiment: string,
  { to }: { to?: string } = {},
): Promise<ExportedZip> {
  return notBuilt('exporting an experiment', experiment, to)
}
