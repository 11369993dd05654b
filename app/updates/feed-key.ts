/** `buildPackedShell` puts the key of this build in its place. */
declare const FEED_PUBLIC_KEY: string | undefined

/** Proves the feed: 64 hexadecimal digits. Empty in a checkout, and in a build made without a key. */
export const feedKey = typeof FEED_PUBLIC_KEY === 'string' ? FEED_PUBLIC_KEY : ''
