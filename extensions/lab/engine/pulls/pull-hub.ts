import { createHash } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { link, mkdir, rm, symlink } from 'node:fs/promises'
import { dirname, join, relative } from 'node:path'
import { diskFiles } from '#packages/store'
import { modelsDir } from '../places/folders.ts'
import { lab } from '../state/lab.ts'
import type { GoingPull, PullFile, PullPlan } from '../types/pulls.ts'
import type { CountedRun } from '../types/runs.ts'
import { download } from './download.ts'
import { beginData } from './half-data.ts'
import { blobPath, datasetPath, HUB, hubFolder, hubKey, isHere } from './hub.ts'
import { needsKey } from './plan-pull.ts'
import { progress } from './progress.ts'

type PullRun = CountedRun & { signal: AbortSignal }

/** What came down, and where a model’s files stand by their names, from the model shelf. */
interface HubPull {
  bytes: number
  path?: string
}

/** Brings a model into the Hub’s cache, as the Hub’s own library keeps it. */
export async function pullHubModel(run: PullRun, pull: GoingPull): Promise<HubPull> {
  const { id, revision = 'main' } = pull.plan
  const folder = hubFolder(id)
  const path = `${folder}/snapshots/${revision}`
  const cache = modelsDir(lab().root)
  const bytes = await pullFiles(run, pull, {
    from: `${HUB}/${id}/resolve/${revision}`,
    to: (file) => blobPath(id, file),
    onFile: (file) => linkTo(blobPath(id, file), join(cache, path, file.path)),
  })
  diskFiles(join(cache, folder)).writeBytes('refs/main', revision)
  return { bytes, path }
}

/** Brings a dataset’s files onto the data shelf as they are. */
export async function pullHubDataset(run: PullRun, pull: GoingPull): Promise<HubPull> {
  const { id, shelf, revision = 'main' } = pull.plan
  await beginData(pull.plan)
  const bytes = await pullFiles(run, pull, {
    from: `${HUB}/datasets/${id}/resolve/${revision}`,
    to: ({ path }) => datasetPath(shelf, path),
  })
  return { bytes }
}

interface FilePlaces {
  /** The address that the files’ paths follow. */
  from: string
  to(file: PullFile): string
  onFile?(file: PullFile): Promise<void>
}

/** One after another; what is here is passed over. Gives the bytes that came down. */
async function pullFiles(run: PullRun, pull: GoingPull, { from, to, onFile }: FilePlaces) {
  const { plan } = pull
  const key = needsKey(plan) ? await hubKey() : undefined
  const tell = progress(run, plan.bytes, pull)
  let done = 0
  const onBytes = (bytes: number) => {
    done += bytes
    tell(done)
  }
  for (const file of plan.files) {
    run.signal.throwIfAborted()
    if (!isHere(plan, file) || !(await isSame(plan, to(file), file, run.signal))) {
      const address = `${from}/${file.path.split('/').map(encodeURIComponent).join('/')}`
      await download(address, to(file), file, { key, signal: run.signal, onBytes })
    }
    await onFile?.(file)
  }
  tell(done, true)
  return done
}

/**
 * A dataset’s file may be left of a stopped pull of another revision, or of another dataset of that name. A
 * model’s is called by its hash.
 */
async function isSame(
  { kind }: PullPlan,
  path: string,
  { sha256 }: PullFile,
  signal: AbortSignal,
): Promise<boolean> {
  if (kind === 'model' || !sha256) return true
  const hash = createHash('sha256')
  for await (const piece of createReadStream(path, { signal })) hash.update(piece)
  return hash.digest('hex') === sha256.toLowerCase()
}

async function linkTo(blob: string, path: string) {
  const folder = dirname(path)
  await mkdir(folder, { recursive: true })
  await rm(path, { force: true })
  // Windows lets few people make links; a second name of the file does as well.
  await symlink(relative(folder, blob), path).catch(() => link(blob, path))
}
