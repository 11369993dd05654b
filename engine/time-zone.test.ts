import assert from 'node:assert/strict'
import { mkdtempSync, rmSync, symlinkSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { test } from 'node:test'
import { zoneLook } from './time-zone.ts'

test('times follow the computer to another zone', (t) => {
  const folder = mkdtempSync(join(tmpdir(), 'zone-'))
  t.after(() => rmSync(folder, { recursive: true }))
  const link = join(folder, 'localtime')
  const fly = (zone: string) => {
    rmSync(link, { force: true })
    symlinkSync(`/usr/share/zoneinfo/${zone}`, link)
  }
  const noon = new Date('2026-01-01T12:00Z')
  delete process.env.TZ
  fly('Europe/Berlin')
  const look = zoneLook({ env: process.env, link })
  assert.equal(look?.(), undefined)
  fly('America/New_York')
  assert.equal(look?.(), 'America/New_York')
  assert.equal(noon.getHours(), 7)
  assert.equal(look?.(), undefined)
  fly('Europe/Berlin')
  assert.equal(look?.(), 'Europe/Berlin')
  assert.equal(noon.getHours(), 13)
  assert.equal(zoneLook({ env: { TZ: 'Asia/Tokyo' }, link }), undefined)
})
