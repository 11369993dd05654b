import { defineStorage, rows } from '#packages/store'
import { rebuild } from '../engine/records/rebuild.ts'
import type { FollowRecord } from '../engine/types/follow.ts'
import type { DownloadRecord } from '../engine/types/record.ts'

export const storage = defineStorage({
  id: 'downloads',
  kind: 'extension',
  work: ['Downloads'],
  cache: ['downloads'],
  // Down to the months and to each follow’s folder: both kinds of record are written by a rename.
  stamp: { folders: 2 },
  index: {
    downloads: rows<DownloadRecord>('key', 'state', 'at', 'site', 'kind', 'removed').with(
      'state, at',
      // All that the counts of the screen ask for: they read no record.
      'state, site, kind, at, removed',
      // By follow, what it saved.
      "json_extract(json, '$.from.follow'), state, at, json_extract(json, '$.bytes') where json_extract(json, '$.from.follow') is not null",
    ),
    downloads_follows: rows<FollowRecord>('source', 'name'),
  },
  rebuild,
})
