export type FeedbackType = 'Problem' | 'Request' | 'Question' | 'Feedback';

export const FEEDBACK_TYPES: readonly {
  value: FeedbackType;
  label: string;
  /** Asks for what helps the support team with this type. */
  placeholder: string;
}[] = [
  {
    value: 'Problem',
    label: 'Report a bug',
    placeholder: 'What you were doing, what you expected, and what happened instead',
  },
  {
    value: 'Request',
    label: 'Suggest an improvement',
    placeholder: 'What you would like the app to do, and what it would help you with',
  },
  {
    value: 'Question',
    label: 'Ask a question',
    placeholder: 'What you would like to know',
  },
  {
    value: 'Feedback',
    label: 'General feedback',
    placeholder: 'What you like, or what could be better',
  },
];

export const isFeedbackType = (type: string): type is FeedbackType =>
  FEEDBACK_TYPES.some(({ value }) => value === type);
