/** What one turn of the drawer knows of the design that it draws. */
export interface DrawState {
  /** The design’s name. */
  name: string
  /** The design’s id. */
  project: string
  /** The design as it is now, in a few lines. */
  now: string
  /** The only folder that it may write in, as an absolute path. */
  folder: string
  /** It may read outside the folder and answer questions: not while a flow is recorded or played. */
  open?: boolean
  kind?: 'svg'
}

export const EMPTY: DrawState = { name: '', project: '', now: '', folder: '' }
