import { cpSync, renameSync, rmSync } from 'node:fs'
import { assetPath } from '#packages/store'
import { lab } from '../state/lab.ts'

/** Brings what runs start with up to date. On a full disk the Lab goes on with what was there. */
export function copyCode(code: string) {
  const fresh = `${code}.new`
  try {
    rmSync(fresh, { recursive: true, force: true })
    cpSync(assetPath('extensions/lab/engine/python'), fresh, { recursive: true })
    rmSync(code, { recursive: true, force: true })
    renameSync(fresh, code)
  } catch (error) {
    lab().log('lab: the code that runs start with wasn’t copied', error)
  }
}
