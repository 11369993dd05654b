import assert from 'node:assert/strict'
import { test } from 'node:test'
import { Clock } from '#packages/store'
import { photoTaken, videoTaken } from './taken.ts'

const EIGHT = Date.UTC(2019, 5, 1, 8)

for (const [tags, taken, why] of [
  [{ creation_time: '2019-06-01T10:00:00+0200' }, EIGHT, 'a zone without a colon'],
  [{ creation_time: '2019-06-01T08:00:00.000000Z' }, EIGHT, 'as most write it'],
  [{ creation_time: '1970-01-01T00:00:00Z' }, EIGHT - 1, 'a clock never set: the stream’s'],
  [{ creation_time: 'Take 5' }, EIGHT - 1, 'no date'],
  [
    {
      'com.apple.quicktime.creationdate': '2019-06-01T10:00:00+02:00',
      creation_time: '2020-01-01T00:00:00Z',
    },
    EIGHT,
    'a phone’s own date before that of the copy',
  ],
] as [Record<string, string>, number, string][]) {
  test(`a video’s date: ${why}`, () => {
    const streams = [{}, { tags: { creation_time: new Date(EIGHT - 1).toISOString() } }]
    assert.equal(videoTaken({ format: { tags }, streams }), taken)
  })
}

test('a photo’s date is its clock’s in its zone, or here', () => {
  assert.equal(photoTaken({ clock: EIGHT, zone: '-05:30' }), Date.UTC(2019, 5, 1, 13, 30))
  assert.equal(photoTaken({ clock: EIGHT }), new Date(2019, 5, 1, 8).getTime())
  assert.equal(photoTaken({ clock: Clock.now() + 7 * 86_400_000, zone: '+00:00' }), null)
})
