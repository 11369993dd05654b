/** A post on X, as read. */
export interface Post {
  /** Digits alone. */
  id: string
  text: string
  name: string
  /** Without "@": letters, digits and underscores. */
  handle: string
  posted: number
  link: string
  links: string[]
  quoted?: { id: string; name: string; handle: string; text: string; link: string }
  media: PostMedia[]
}

export interface PostMedia {
  kind: 'picture' | 'video'
  url: string
  ext: 'jpg' | 'png' | 'webp' | 'gif' | 'mp4'
  /** The address of a video’s still. */
  poster?: string
  seconds?: number
}

/** A post, or why X didn’t give it. */
export type PostRead = { post: Post; gone?: undefined } | { gone: string; post?: undefined }

/** What the window and cards show of a post. */
export interface TweetShown {
  name: string
  handle: string
  text: string
  posted: number
  /** How many the post has. */
  pictures: number
  videos: number
}
