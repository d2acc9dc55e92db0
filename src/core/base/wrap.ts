/** Breaks a text into lines of about `limit` characters, at the places that look best. */
export function wrap(text: string, limit: number): string {
  return text
    .split("\n")
    .map((line) => wrapLine_(line, limit))
    .join("\n");
}

export function wrapLine_(text: string, limit: number): string {
  if (text.length <= limit) return text;
  const words = text.trim().split(/\s+/);
  const width = Math.max(limit, ...words.map((word) => word.length));
  let best = { score: Number.NEGATIVE_INFINITY, text: "" };
  for (let lineCount = 1; ; lineCount++) {
    const breaks = wrapMutate_(words, evenBreaks(words.length, lineCount), width);
    const score = wrapScore_(words, breaks, width);
    if (score <= best.score) return best.text;
    best = { score, text: wrapToText_(words, breaks) };
  }
}

/** For the gap after each word but the last, whether a line ends there. */
function evenBreaks(wordCount: number, lineCount: number): boolean[] {
  let line = 1;
  return Array.from({ length: wordCount - 1 }, (_, gap) => {
    const isBreak = line < ((gap + 1.5) * lineCount) / wordCount;
    if (isBreak) line++;
    return isBreak;
  });
}

/** How good the lines look: near the limit, even, and ending where a sentence pauses. */
export function wrapScore_(words: readonly string[], wordBreaks: readonly boolean[], limit: number): number {
  const lengths = [0];
  const lineEnds: string[] = [];
  words.forEach((word, index) => {
    lengths[lengths.length - 1] += word.length;
    if (wordBreaks[index] === true) {
      lengths.push(0);
      lineEnds.push(word.charAt(word.length - 1));
    } else if (wordBreaks[index] === false) {
      lengths[lengths.length - 1]++;
    }
  });
  const longest = Math.max(...lengths);
  let score = 0;
  lengths.forEach((length, line) => {
    score -= Math.abs(limit - length) ** 1.5 * 2 + (longest - length) ** 1.5;
    const end = lineEnds[line];
    if (end && ".?!".includes(end)) score += limit / 3;
    else if (end && ",;)]}".includes(end)) score += limit / 4;
  });
  if (lengths.length > 1 && lengths[lengths.length - 1] <= lengths[lengths.length - 2]) score += 0.5;
  return score;
}

/** Moves breaks by one word at a time as long as that improves the score. */
export function wrapMutate_(words: readonly string[], wordBreaks: boolean[], limit: number): boolean[] {
  let best = wordBreaks;
  let bestScore = wrapScore_(words, wordBreaks, limit);
  for (let gap = 0; gap < wordBreaks.length - 1; gap++) {
    if (wordBreaks[gap] === wordBreaks[gap + 1]) continue;
    const moved = wordBreaks.slice();
    [moved[gap], moved[gap + 1]] = [moved[gap + 1], moved[gap]];
    const score = wrapScore_(words, moved, limit);
    if (score > bestScore) [best, bestScore] = [moved, score];
  }
  return best === wordBreaks ? best : wrapMutate_(words, best, limit);
}

export function wrapToText_(words: readonly string[], wordBreaks: readonly boolean[]): string {
  const lastWord = words.length - 1;
  return words
    .map((word, index) => (index === lastWord ? word : word + (wordBreaks[index] ? "\n" : " ")))
    .join("");
}
