import type { SpaceFiles, SpacesHandle } from '../types.ts'
import { automationFolders } from './automation-folders.ts'
import { placesOf } from './places.ts'
import { spaceFolders } from './space-folders.ts'
import { spaceTrash } from './trash.ts'

/**
 * The spaces’ folders, which are the truth, and the index that mirrors them. It holds no state:
 * make it wherever it is needed.
 */
export function spaceFiles(handle: SpacesHandle): SpaceFiles {
  const { index, filed } = handle
  const places = placesOf(handle)
  const { work, dirOf, isAway, refuseAway } = places
  const folders = spaceFolders(handle, places)
  return {
    root: work.root,
    dirOf,
    isAway,
    refuseAway,
    spaces: folders.spaces,
    sources: filed(index.space_sources, work, places.source),
    claims: filed(index.space_things, work, places.claim),
    cards: filed(index.space_cards, work, places.card),
    automations: automationFolders(handle, places),
    dropped: (space) => work.at(`${dirOf(space)}/files`),
    ...spaceTrash(handle, places, folders),
  }
}
