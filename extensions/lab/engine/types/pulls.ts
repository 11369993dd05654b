export type PullSource = 'huggingface' | 'ollama'

/** What somebody wants pulled: a model or a dataset, by its name there. */
export interface PullWant {
  model?: string
  dataset?: string
  /** Anybody’s words: `planPull` refuses what is no source. */
  from?: string
}

export interface PullFile {
  /** A plain relative path; of an Ollama layer, its kind. */
  path: string
  /** Bytes. */
  size: number
  /** A plain name: the file’s blob is called so. */
  etag: string
  sha256?: string
  /** It is on this computer already. */
  here: boolean
}

/** What a pull would bring, made anew for each request. */
export interface PullPlan {
  kind: 'model' | 'dataset'
  from: PullSource
  /** As its source spells it. */
  id: string
  /** Its name on the shelf. */
  shelf: string
  /** The commit that the files are pulled at. */
  revision?: string
  files: PullFile[]
  /** Still to come. */
  bytes: number
  licence?: string
  /** It asks for an account and an accepted licence. */
  gated: boolean
  /** Only an account sees it. The key goes with gated and private pulls alone. */
  private?: true
  /** Gated, and no key is at hand. */
  needsAccount: boolean
  /** How it runs, in words. */
  how: string
  /** Bytes on the Lab’s disk. */
  free: number
  fits: boolean
  rows?: number
  /** The same thing is being pulled now. */
  pulling?: { experiment: string; n: number; line: string }
  already?: { shelf: 'models' | 'data'; name: string; line: string }
}

/** A pull at work. */
export interface GoingPull {
  experiment: string
  /** Its run’s number; 0 until it has one. */
  n: number
  plan: PullPlan
  /** Bytes. */
  done: number
}

/** The turn that asked for a pull; its thread shows the end. */
export interface PullAsker {
  /** The turn’s exchange; absent when none asked. */
  exchange?: number
}
