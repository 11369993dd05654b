/** How whoever makes an extension gets to see its screen. */
export const SEEING = [
  'After a turn’s first change under `ui/`, `read_back` takes a picture of its screen. It is drawn on the window that the rail opens it in (its name at the head of the left column, its Shelf and Side when it exports them, at its start), in the person’s theme (their colours, light or dark, and type), at 1100 × 700. Its reads are answered by its engine, as in the person’s window; a function that acts isn’t run for a picture.',
  'The screen’s line then says “Look at <path> to see your screen as the person sees it”. Claude Code and Codex read that file with their own reading tool; a model that sees pictures is shown it with the words. Under it stand the errors of its console, as lines to mend like type errors.',
  'There is one picture a turn. Look at it, and mend what you see before you say that it is done: words cut off, things on top of each other, an empty screen, a colour written in place of the tokens.',
  'Where this computer has no Chrome, `read_back` says so in one line, and nothing else.',
].join('\n\n')
