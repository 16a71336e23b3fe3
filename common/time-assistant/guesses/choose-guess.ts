import type { GuessSource, ProjectGuess } from '../records/guesses';
import type { SuggestedLog } from '../records/suggestions';

/** Of several guesses the one whose source has the lowest number wins. */
export const SOURCE_PRIORITY: Readonly<Record<GuessSource, number>> = {
  link: 1,
  rule: 2,
  tab: 3,
  calendar: 4,
  branch: 5,
  history: 6,
  ai: 7,
};

export const CONFIDENCE_LABELS = {
  matched: 'Matched task link',
  rule: 'Your rule',
  likely: 'Likely',
  guess: 'Guess',
  ai: 'AI guess',
} as const;

export type GuessConfidence = keyof typeof CONFIDENCE_LABELS;

/** Whether a suggestion still lacks a project and could use one. */
export function isGuessable(suggestion: SuggestedLog | null | undefined): boolean {
  if (!suggestion || suggestion.projectId || suggestion.timeLogId != null) return false;
  return suggestion.status !== 'logged' && suggestion.status !== 'discarded';
}

export function guessConfidence(guess: ProjectGuess | null | undefined): GuessConfidence {
  switch (guess?.source) {
    case 'ai':
      return 'ai';
    case 'link':
      return 'matched';
    case 'rule':
      return 'rule';
    case 'tab':
      return guess.taskId ? 'matched' : 'likely';
    case 'calendar':
    case 'branch':
      return 'likely';
    default:
      return 'guess';
  }
}

/** The best guess that names a project, with how sure it is. */
export function chooseGuess(
  guesses: readonly ProjectGuess[],
): (ProjectGuess & { confidence: GuessConfidence; confidenceLabel: string }) | null {
  const [best] = guesses
    .filter(({ projectId }) => projectId)
    .sort((one, other) => placeOf(one) - placeOf(other));
  if (!best) return null;
  const confidence = guessConfidence(best);
  const label = CONFIDENCE_LABELS[confidence];
  const isNamedRule = best.source === 'rule' && best.ruleName;
  return {
    ...best,
    confidence,
    confidenceLabel: isNamedRule ? `${label}: ${best.ruleName}` : label,
  };
}

const placeOf = ({ source }: ProjectGuess): number => SOURCE_PRIORITY[source];
