import assert from 'node:assert/strict'
import { test } from 'node:test'
import { markdownOf } from './markdown-of.ts'
import { postOf } from './post-of.ts'

const PLAIN = {
  __typename: 'Tweet',
  id_str: '20',
  text: 'Tea',
  created_at: '2026-05-01T10:00:00.000Z',
  user: { screen_name: 'ada_1', name: 'Ada' },
}

const [LINK, QUOTE, PICTURE] = ['https://t.co/a', 'https://t.co/b', 'https://t.co/c']

const STILL = 'https://pbs.twimg.com/media/a.png'

const video = (...variants: object[]) => ({
  type: 'video',
  media_url_https: STILL,
  video_info: { duration_millis: 1600, variants },
})
const mp4 = (name: string, bitrate?: number) => ({
  content_type: 'video/mp4',
  url: `https://video.twimg.com/${name}.mp4`,
  bitrate,
})

test('a post’s words, links and quote are read as people see them', () => {
  const post = postOf({
    ...PLAIN,
    text: `🍵 @bob Tea &amp; $& milk ${LINK} \nnow ${QUOTE} ${PICTURE}`,
    display_text_range: [7, 300],
    entities: {
      urls: [
        { url: LINK, expanded_url: 'https://example.com/$&' },
        { url: QUOTE, expanded_url: 'https://twitter.com/eve/status/7' },
      ],
      media: [{ url: PICTURE }],
    },
    quoted_tweet: { id_str: '7', text: 'Why\n\nnot?', user: { screen_name: 'eve' } },
  })
  assert.ok(post)
  assert.equal(
    markdownOf(post, ['ada_1-20-1.jpg', 'ada_1-20-2.mp4']).replace(/^Posted .*$/m, 'Posted then'),
    `Tea & $& milk https://example.com/$&
now

— Ada (@ada_1) on X
Posted then
https://x.com/ada_1/status/20

Links in it:
- https://example.com/$&

Quoting eve (@eve):

> Why
>
> not?

https://x.com/eve/status/7

![](ada_1-20-1.jpg)

[ada_1-20-2.mp4](ada_1-20-2.mp4)
`,
  )
})

for (const [json, why] of [
  [{ ...PLAIN, tombstone: {} }, 'it was deleted'],
  [{ ...PLAIN, __typename: 'TweetTombstone' }, 'another type'],
  [{ ...PLAIN, user: { screen_name: '../../ada' } }, 'a handle that leads out of the folder'],
  [{ ...PLAIN, id_str: '2/0' }, 'an id that isn’t digits'],
  [{ ...PLAIN, created_at: 'soon' }, 'no time'],
  [undefined, 'nothing'],
] as const) {
  test(`no post: ${why}`, () => assert.equal(postOf(json), undefined))
}

for (const [medium, media, why] of [
  [
    { type: 'photo', media_url_https: STILL },
    [{ kind: 'picture', url: `${STILL}?name=large`, ext: 'png' }],
    'a picture in its large size',
  ],
  [
    video(mp4('low', 832), mp4('high', 2176), mp4('none')),
    [{ kind: 'video', url: mp4('high').url, ext: 'mp4', poster: STILL, seconds: 2 }],
    'the best of a video',
  ],
  [video({ ...mp4('a'), content_type: 'application/x-mpegURL' }), [], 'no video of streams alone'],
  [video({ ...mp4('a'), url: 'http://127.0.0.1/a.mp4' }), [], 'nothing from another host'],
  [
    { type: 'photo', media_url_https: STILL, ext_media_availability: { status: 'Unavailable' } },
    [],
    'nothing that isn’t there',
  ],
] as const) {
  test(`a post’s media: ${why}`, () => {
    assert.deepEqual(postOf({ ...PLAIN, mediaDetails: [medium, 7] })?.media, media)
  })
}
