import type { PlaceChoice } from '../types/conversion.ts'
import { changed, convertState } from './convert-state.ts'

const SETTING = 'convert.into'

/** Where the person wants pictures, sounds and videos. */
export function mediaInto(): PlaceChoice {
  const choice = convertState().e.store.settings.get<string>(SETTING, 'library')
  return choice === 'beside' ? 'beside' : 'library'
}

export function setMediaInto(choice: PlaceChoice) {
  convertState().e.store.settings.set(SETTING, choice)
  changed('home')
}
