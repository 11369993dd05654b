import { Code } from '../markdown/code.tsx'
import { Markdown } from '../markdown/markdown.tsx'

const REPLY = `## What I found

The page answers and shows the *new* opening hours. Two pictures are **large**:

1. \`hero.png\` weighs 4.1 MB
2. [the map](https://teashop.example/map) takes 3 s
   - on a phone, 9 s

> We open at nine.

| picture | size |
| --- | ---: |
| hero.png | 4.1 MB |
| map.png | 2.8 MB |

\`\`\`ts
const sizes = pictures.map(({ bytes }) => bytes / 1_000_000)
\`\`\`

---

![a picture from elsewhere](https://teashop.example/hero.png) <b>markup</b>`

export const WORDS = {
  Markdown: () => <Markdown>{REPLY}</Markdown>,
  Code: () => <Code language="css">{'.tea {\n  color: var(--ink);\n}'}</Code>,
}
