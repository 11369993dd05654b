/**
 * Puts the request field that a service refused into words a person knows, with advice that can
 * open a sentence. `fieldWords` looks the name up in an ordered table of patterns and keeps the
 * service’s own name in brackets, so `width` becomes “the shape (width)”.
 */
interface FieldWords {
  /** "the shape (width)" */
  words: string
  /** What to do about it, as the start of a sentence. */
  change: string
}

/**
 * The first row that fits decides. The patterns are anchored, so `frameImages.frame` does not fall
 * into the row for `frameImages`. Word new advice with “another” where a value is picked: the line
 * for an absent setting turns that word into “a”.
 */
const FIELDS: readonly (readonly [names: RegExp, what: string, change: string])[] = [
  [
    /^(?:width|height|width\/height|size|dimensions?|aspect_?ratio|ratio)$/i,
    'shape',
    'Pick another shape',
  ],
  [/^(?:inputs\.)?frameImages\.frame$/i, 'keyframe’s place', 'Move that keyframe'],
  [/^(?:durations?|seconds|length)$/i, 'length', 'Pick another length'],
  [/^(?:resolution|quality)$/i, 'quality', 'Pick another quality'],
  [
    /^(?:frame_?images|first_?frame|last_?frame|inputs\.frameImages|image_url|start_image|end_image)$/i,
    'start or end frame',
    'Attach the frame it needs',
  ],
  [
    /^(?:reference_?images|inputs\.referenceImages|images?)$/i,
    'reference photos',
    'Change the reference photos',
  ],
  [
    /^(?:reference_?videos|inputs\.referenceVideos|video|video_url|inputs\.video|source)$/i,
    'clip',
    'Change the clip',
  ],
  [
    /^(?:audio|sound|generate_?audio|reference_?audios?)$/i,
    'sound',
    'Turn the sound the other way',
  ],
  [/^(?:prompt|positivePrompt|text|messages)$/i, 'words', 'Shorten or reword the words'],
  [/^(?:n|numberResults|count|num_images)$/i, 'how many', 'Ask for fewer'],
  [/^(?:mode|task|taskType)$/i, 'mode', 'Pick another part for it'],
  [/^seed$/i, 'seed', 'Leave the seed out'],
  [/^(?:model|AIR)$/i, 'model', 'Pick another model'],
]

/** A refused request field in our words; undefined without a field. */
export function fieldWords(field: string | undefined): FieldWords | undefined {
  // A blank name counts as no field, and callers then use their general words.
  const name = field?.trim()
  if (!name) return undefined
  const row = FIELDS.find(([names]) => names.test(name))
  // An unlisted field keeps its own name: `foo` gives “foo” in quotes and the advice “Change foo”.
  if (!row) return { words: `“${name}”`, change: `Change ${name}` }
  return { words: `the ${row[1]} (${name})`, change: row[2] }
}
