import { present } from '#packages/contracts'
import { sentOf } from '../../makers/sent-of.ts'
import { wayWords } from '../../models/words.ts'
import type { MakeAsk, MakePlan } from '../../types/makers.ts'
import type { FromPhotos, FromWords } from '../../types/model.ts'

const SET_VIEWS = 8

/** What the record says of a make’s beginning; `files` are its photos within the model’s folder. */
export function fromOf(ask: MakeAsk, plan: MakePlan, files: string[]): FromWords | FromPhotos {
  const { words = '', pull } = ask
  const [photo, ...photos] = files
  if (photo === undefined) {
    const from = { kind: 'words' as const, words, sent: sentOf(plan, words) }
    return { ...from, way: wayWords(from) }
  }
  const pulled = pull && { ...pull, mask: 'made-from/mask.png' }
  const from: FromPhotos = present({
    kind: 'photo',
    photo,
    photos: photos.length > 0 ? photos : undefined,
    pulled,
  })
  return { ...from, way: pulled ? wayWords(from) : wayOfPhotos(plan) }
}

/** Not each maker takes all the photos. */
function wayOfPhotos({ count, views }: MakePlan) {
  if (count <= 1) return 'From a photo'
  return views?.length === SET_VIEWS ? `From ${count} set views` : `From ${count} photos`
}
