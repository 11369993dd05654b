/** The variables of a design that has none of its own yet. */
export const NEUTRAL = `/* The colours, type and sizes that every screen shares: light first, then dark, which repeats the same names. */
:root {
  --paper: #ffffff; /* The page behind everything */
  --surface: #f4f4f3; /* Cards and fields */
  --line: #e2e2e0; /* Borders and dividers */
  --ink: #1c1c1b; /* Words */
  --ink-soft: #6b6b68; /* Quieter words */
  --primary: #3b3b39; /* The main action */
  --on-primary: #ffffff; /* Words on the main action */
  --type-display: 600 48px/1.1 -apple-system, system-ui, sans-serif;
  --type-heading: 600 24px/1.25 -apple-system, system-ui, sans-serif;
  --type-body: 400 16px/1.5 -apple-system, system-ui, sans-serif;
  --type-small: 400 13px/1.4 -apple-system, system-ui, sans-serif;
  --r-1: 6px;
  --r-2: 12px;
  --r-pill: 999px;
  --s-1: 4px;
  --s-2: 8px;
  --s-3: 12px;
  --s-4: 16px;
  --s-5: 24px;
  --s-6: 40px;
}

[data-theme="dark"] {
  --paper: #141414;
  --surface: #1e1e1d;
  --line: #2f2f2d;
  --ink: #f0f0ee;
  --ink-soft: #a3a3a0;
  --primary: #e6e6e3;
  --on-primary: #141414;
}
`
