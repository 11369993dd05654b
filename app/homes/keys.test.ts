import assert from 'node:assert/strict'
import { mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { type TestContext, test } from 'node:test'
import type { SafeStorage } from '../platform/types.ts'
import { dropKeychainService } from './drop-keychain-service.ts'
import { keys } from './keys.ts'

const safeStorage: SafeStorage = {
  canSeal: async () => true,
  backend: () => 'kwallet6',
  seal: async (text) => Buffer.from(text).toString('base64'),
  open: async (sealed) => Buffer.from(sealed, 'base64').toString(),
}

function folderOf(t: TestContext) {
  const folder = mkdtempSync(join(tmpdir(), 'tessary-keys-'))
  t.after(() => rmSync(folder, { recursive: true }))
  return folder
}

test('off a Mac each home keeps its passcode in its own folder', async (t) => {
  const base = folderOf(t)
  const homeKeys = keys({ system: 'linux', env: {}, safeStorage }, base)
  await assert.rejects(homeKeys.get('The Tessary', 'home.passcode'), {
    message: 'That home is not known here.',
  })

  const service = homeKeys.serviceOf(base) ?? ''
  await homeKeys.set(service, 'home.passcode', 'scrypt:1:2')
  await homeKeys.drop(service)
  assert.equal(await homeKeys.get(service, 'home.passcode'), 'scrypt:1:2')
  assert.ok(!readFileSync(join(base, 'passcode.sealed'), 'utf8').includes('scrypt'))
})

test('a service that the shell was started with names those of all homes', () => {
  const env = { TESSARY_KEYCHAIN_SERVICE: 'Trial' }
  const { serviceOf } = keys({ system: 'darwin', env, safeStorage }, '/home/ada/.thetessary')
  assert.equal(serviceOf('/home/ada/.thetessary'), 'Trial')
  assert.equal(serviceOf('/home/ada/.thetessary-work'), 'Trial · work')
})

test('a service of the Keychain is emptied, but never the first home’s', async (t) => {
  const folder = folderOf(t)
  const items = join(folder, 'items')
  const { PATH } = process.env
  t.after(() => {
    process.env.PATH = PATH
  })
  process.env.PATH = `${folder}${delimiter}${PATH}`
  writeFileSync(items, 'xxx')
  // Deletes one of the items, as the system’s own tool does, and fails when none is left.
  const tool = `#!/bin/sh
left=$(cat ${items})
[ "$*" = "delete-generic-password -s The Tessary · work" ] && [ -n "$left" ] || exit 44
printf %s "\${left#x}" > ${items}
`
  writeFileSync(join(folder, 'security'), tool, { mode: 0o755 })

  assert.equal(await dropKeychainService('The Tessary · work'), 3)
  assert.equal(await dropKeychainService('The Tessary · work'), 0)
  await assert.rejects(dropKeychainService('The Tessary'), /never dropped/)
})
