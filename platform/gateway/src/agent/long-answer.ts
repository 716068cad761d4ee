/*
 * Says one fixed Markdown text with a heading, a table, a numbered list and a code block, whatever
 * the message was.
 */
import type { Scenario } from './conversation';

/**
 * Backticks inside are escaped, since the text is itself a template literal; an unescaped one
 * would end it early.
 */
const ANSWER = `# How bread rises

Yeast eats the **sugar** in the dough and breathes out carbon dioxide. The gluten, a net of protein that kneading builds, holds the gas back, and the dough grows.

| Warmth | Time to double |
|---|---|
| 4 °C, in the fridge | a night |
| 20 °C, on the table | two hours |
| 28 °C, by the oven | one hour |

What to look out for:

1. *Salt* slows the yeast down. Don't put the two together dry.
2. Above 50 °C the yeast dies.
3. A finger leaves a dent that comes back slowly: now it is time for the oven.

\`\`\`js
const hoursToDouble = (celsius) => 2 ** ((30 - celsius) / 8);
\`\`\`

The longer it takes, the more it tastes of something.`;

/** Writes a long text and uses no tools. */
export const longAnswer: Scenario = (conversation) => conversation.say(ANSWER);
