/** Begins the last line that the hand answers; the exit code follows. */
export const EXIT_MARK = 'lab-python-exit'
