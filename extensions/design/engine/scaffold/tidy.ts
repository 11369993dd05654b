import { writeAssetList } from '../assets/asset-list.ts'
import { writeFonts } from '../fonts/write-fonts.ts'
import { writeIcons } from './icons-file.ts'

/** Brings fonts, icons and the list of assets in line with what a draw left in the folder. */
export function tidy(dir: string) {
  writeFonts(dir)
  writeIcons(dir)
  writeAssetList(dir)
}
