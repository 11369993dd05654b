import { defineStorage, rows } from '#packages/store'
import { readRecords } from '../engine/library/read-records.ts'
import { thingOf } from '../engine/library/thing-of.ts'
import type { PriceRow } from '../engine/making/types/prices.ts'
import type {
  MakingInput,
  MakingOutput,
  MakingProject,
  MakingRequest,
  PriceCheck,
} from '../engine/making/types/records.ts'
import { hooks } from '../engine/state/hooks.ts'
import type { DuplicateGroup } from '../engine/types/duplicates.ts'
import type { LibraryItem } from '../engine/types/item.ts'
import type { StudioJob } from '../engine/types/job.ts'
import type { ScenesRow } from '../engine/types/media.ts'
import type { Montage } from '../engine/types/montage.ts'

export const storage = defineStorage({
  id: 'studio',
  kind: 'extension',
  work: ['Studio'],
  cache: ['studio'],
  // Down to the months: a record is always written by a rename, which its month’s folder shows.
  stamp: { folders: 3 },
  index: {
    studio_library: rows<LibraryItem>('kind', 'at').with(
      "json_extract(json, '$.path')",
      "json_extract(json, '$.state')",
      "json_extract(json, '$.parent')",
    ),
  },
  data: {
    studio_jobs: rows<StudioJob>('status', 'type', 'item', 'priority').with(
      // Which waits first, of each type.
      "type, cast(priority as integer) where status = 'queued'",
    ),
    studio_scenes: rows<ScenesRow>(),
    studio_dups: rows<DuplicateGroup>('key', 'status'),
    studio_montages: rows<Montage>('updated'),
    studio_projects: rows<MakingProject>('updated'),
    studio_requests: rows<MakingRequest>('project', 'status', 'at', 'head', 'run'),
    studio_outputs: rows<MakingOutput>('request', 'kept'),
    studio_inputs: rows<MakingInput>('project', 'at'),
    studio_prices: rows<PriceRow>(),
    studio_checks: rows<PriceCheck>('model'),
  },
  rebuild({ files, index }) {
    for (const item of readRecords(files.work('Studio'))) index.studio_library.put(item)
  },
  things: ({ index, data }) => [
    ...index.studio_library
      .all("json_extract(json, '$.state') is null")
      .toSorted((one, other) => other.at - one.at)
      .map(thingOf),
    ...hooks.outputThings({
      projects: data.studio_projects,
      requests: data.studio_requests,
      outputs: data.studio_outputs,
    }),
  ],
})
