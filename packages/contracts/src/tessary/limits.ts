/*
 * What linked devices send each other at most, and how long they wait. Every device keeps the
 * same values, phones included: a change here breaks those that still have the old ones.
 */
const KIB = 1024
const MIB = 1024 * KIB
const SECOND = 1000
const MINUTE = 60 * SECOND

/** One frame as it goes: the relay ends the link of a device that sends a bigger one. */
export const FRAME_BYTES = 4 * MIB
/** One part of an upload, one file that a phone fetches, one knock’s line. */
export const LINK_BYTES = 2 * MIB
/** The JSON of one answer to a phone, or of all else that has to fit into one frame. */
export const ANSWER_BYTES = 3 * MIB - 64 * KIB
/** One profile picture. */
export const FACE_BYTES = 32 * KIB
/** The profile pictures of one answer together. */
export const FACES_BYTES = MIB

/** One attachment of a turn, or one file of a message. */
export const ATTACH_BYTES = 4 * MIB
export const ATTACH_MOST = 6
/** A message’s words with what they quote. */
export const WORDS_BYTES = LINK_BYTES
/** One reaction’s emoji. */
export const REACT_BYTES = 64
/** Words, quote and files that travel inside the message’s own frame. */
export const INLINE_MOST = 1.5 * MIB
/** One part of a message’s file that travels in frames of its own. */
export const PART_BYTES = 1.5 * MIB
/** Pixels of a photo’s longer side. */
export const PHOTO_SIDE = 1600

export const THREADS_MOST = 100
export const TURNS_MOST = 200
export const STEPS_MOST = 200

/** How long an upload in parts may take. */
export const UPLOAD_MS = 10 * MINUTE
/**
 * How far a frame’s time may lie from the receiver’s clock. Idle sessions, unanswered
 * handshakes and frames kept for sending again live as long.
 */
export const FRAME_WINDOW_MS = 10 * MINUTE
/** How far a signed request’s time may lie from the relay’s clock. */
export const ROUTE_WINDOW_MS = 5 * MINUTE
export const TALK_EVERY_MS = SECOND
export const PAIR_MS = 5 * MINUTE
