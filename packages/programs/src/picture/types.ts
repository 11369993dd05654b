/** One box, or a small diamond where a program branches or waits. */
export interface PictureStep {
  /** The graph node’s, or "when", "or-…", "if-…" and "await-…" for what the picture adds. */
  id: string
  kind: 'connector' | 'function' | 'model' | 'helper' | 'memory' | 'engine'
  /** The id of the logo it bears. */
  mark?: string
  word: string
  /** What it is: "when", "or", "if", "await" or the node’s kind. */
  slot: string
  says: string
  diamond?: true
  /** 0 for what starts the program. */
  col: number
  /** In halves; 0 is the middle. */
  lane: number
}

/** A program as a picture: boxes in columns and lanes, and the lines between them. */
export interface GraphPicture {
  steps: PictureStep[]
  joins: { from: string; to: string }[]
}

/** A step before it has its place. */
export interface PictureDraft extends Omit<PictureStep, 'col' | 'lane'> {
  /** The ids of the steps that it follows; some may be no steps of the picture. */
  needs: string[]
}
