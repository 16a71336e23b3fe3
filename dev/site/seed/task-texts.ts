export interface TaskText {
  /** Markdown; "{thing}" stands for what the task is about. */
  description: string;
  /** What the work falls into. */
  steps?: string[];
}

/** What people write into tasks, by the words that the task's name begins with. */
export const TASK_TEXTS: Record<string, TaskText> = {
  'Interview users about': {
    description:
      'Talk to five people who came across {thing} in the last month, half an hour each.\n\nAsk first what they wanted to get done, and only then what got in their way.',
    steps: [
      'Write the questions',
      'Invite five people',
      'Hold the interviews',
      'Sum up the answers',
    ],
  },
  'Review analytics for': {
    description:
      'Look at the last 90 days. We want to know:\n\n- where people leave\n- which devices they use\n- what they search for afterwards',
  },
  'Map the journey through': {
    description:
      'From the first visit to the last click, on one page. Mark **every step** where somebody has to wait or look something up.',
    steps: ['List the steps', 'Add what people told us', 'Go through it with the client'],
  },
  Sketch: {
    description:
      'Three rough directions for {thing}, on paper is fine. No colours yet: we only talk about order and weight.',
    steps: ['Collect examples', 'Draw three directions', 'Choose one with the team'],
  },
  'Draw the final layout of': {
    description:
      'The chosen direction in full detail, at 360, 768 and 1280 pixels.\n\nUse what the design system has. What is missing there gets a task of its own.',
    steps: ['Small screens', 'Large screens', 'Empty pages and errors'],
  },
  'Test a prototype of': {
    description:
      'Five people, one errand each, no help from us. Write down where they hesitate and what they say aloud.',
  },
  Build: {
    description:
      'Build {thing} as drawn.\n\n- [ ] works with the keyboard alone\n- [ ] readable at 200 % zoom\n- [ ] no jump while pictures load',
    steps: ['Markup and styles', 'Keyboard and screen reader', 'Try it on a phone'],
  },
  'Write tests for': {
    description:
      'Cover what broke in the last two releases first: empty fields, very long names, and a connection that drops halfway.',
  },
  'Fix the spacing in': {
    description:
      'On small screens the gap jumps between 12 and 20 pixels. It should be `16px` everywhere.\n\nSeen on an older phone, also with large text.',
  },
  'Speed up': {
    description:
      'It takes 2.8 seconds until {thing} can be used on a slow phone. Under one second would be good.\n\n1. Measure\n2. Load pictures later\n3. Measure again',
  },
  Check: {
    description:
      'Go through {thing} once more before we switch over. Whatever looks wrong becomes a comment here.',
  },
  'Sign off': {
    description: 'The client signs this off. Please call them if there is no answer by noon.',
  },
  Estimate: {
    description:
      'Give a range, not a number, and write down what we would have to leave out to stay at the lower end.',
  },
  'Write a story for': {
    description:
      'Who needs it, what for, and how we see that it works. Half a page is enough.\n\n> As somebody on a building site I want to go on working without a signal.',
  },
  'Clarify open questions about': {
    description:
      'Three questions are open:\n\n1. Who may see it?\n2. What happens to old entries?\n3. Do we need it in the first release?',
  },
  Implement: {
    description:
      'As described in the story. Keep it behind the switch `preview` until the tests on older phones are done.',
    steps: ['Data model', 'Screens', 'Errors and empty states', 'Release notes'],
  },
  'Review the code of': {
    description:
      'Please look at the names and at what happens when the network drops. The tests pass, so no need to run it all.',
  },
  'Write unit tests for': {
    description: 'The rules are in one place by now, so they can be tested without a phone.',
  },
  'Fix a crash in': {
    description:
      'Twelve reports since Monday, all after the app had been in the background for a while.\n\n```\nTypeError: undefined is not an object (reading "items")\n```\n\nOpening {thing} a second time works.',
    steps: ['Find a way to see it happen', 'Write a test that fails', 'Mend it'],
  },
  Test: {
    description:
      'On the three phones in the cupboard and on your own. Note version and battery saver with each finding.',
  },
  'Record a bug video for': {
    description: 'Short, without sound. Show the version in the settings first.',
  },
  Retest: {
    description: 'Was reopened twice. Please follow the steps in the comments to the letter.',
  },
  'Agree the budget for': {
    description:
      'The proposal is 12,400 with print and 9,800 without. Ask which of the two fits this quarter.',
  },
  'Write the brief for': {
    description:
      'One page: whom we want to reach, what they should remember, what it must not look like.',
    steps: ['Talk to the client', 'First version', 'Send it round'],
  },
  'Pick dates for': {
    description: 'Not in the school holidays, and not in the week of the trade fair.',
  },
  Write: {
    description:
      'About 300 words, plain and friendly. No questions in the headline.\n\nThe facts are in the brief; please check the opening hours with the client.',
    steps: ['First draft', 'Read it aloud', 'Second draft'],
  },
  Edit: {
    description: 'Shorten by a third. The second paragraph says the same as the first.',
  },
  Translate: {
    description:
      'Into German and French. Names of products stay as they are; prices need the local currency.',
    steps: ['German', 'French', 'Have both read by somebody else'],
  },
  'Get approval for': {
    description: 'Sophie approves texts, her colleague the pictures. Both need two days.',
  },
  'Collect numbers on': {
    description:
      'For the last six weeks, by week:\n\n- how many\n- where they came from\n- what one of them cost us',
  },
  'Present findings about': {
    description: 'Ten minutes and five slides. Begin with what we would do differently.',
    steps: ['Choose five numbers', 'Slides', 'Rehearse once'],
  },
  'Compare costs of': {
    description: 'Last year against this year, without tax. A table is enough.',
  },
  'Get quotes for': {
    description:
      'From three companies, delivery included. Ask whether they take the old things away.',
    steps: ['Send the list to three companies', 'Compare the answers', 'Choose one'],
  },
  Order: {
    description: 'Deliver to the back entrance, weekdays before 10. Invoice to the office address.',
  },
  'Compare suppliers of': {
    description: 'Price is one half. The other half is who still answers the phone a year later.',
  },
  Book: {
    description: 'Needed for two days. Please ask for a free cancellation until the week before.',
  },
  Inspect: {
    description: 'Take pictures of everything that needs a repair, and of the meter readings.',
  },
  Repair: {
    description:
      'Reported by the front desk. The caretaker has the key and is in on **Tuesday and Thursday**.',
  },
  'Plan the layout of': {
    description:
      'Measure first, the old drawing is wrong by 20 cm. Two people have to get past each other everywhere.',
    steps: ['Measure', 'Draw two versions', 'Ask the people who work there'],
  },
  Label: {
    description: 'Large letters, readable from three metres.',
  },
  'Tell the team about': {
    description: 'A short message now, details in the meeting on Monday.',
  },
  'Update the handbook on': {
    description:
      'The page still shows last year’s rules. Please keep the old version in the archive.',
  },
  'Collect wishes for': {
    description: 'Until the end of next week. Everybody has three votes.',
    steps: ['Ask the team', 'Put the answers in order', 'Say what will happen'],
  },
  'Answer the question about': {
    description:
      'From the client’s mail:\n\n> We were told this would be settled by the end of the month. Could you let us know where it stands?',
  },
  'Look into': {
    description:
      'Came up in the last call. Find out since when, and whether others have it as well, before we promise anything.',
    steps: ['Ask for an example', 'Look at the log', 'Tell the client'],
  },
  'Call back about': {
    description: 'Best reached before 11. Extension 214.',
  },
  Prepare: {
    description:
      'Take the last one as a start. What has changed since then goes to the top, in bold.',
    steps: ['Collect what is new', 'Write it up', 'Have it checked'],
  },
  'Send out': {
    description: 'To everybody on the list, without attachments larger than 5 MB.',
  },
  Discuss: {
    description: 'Half an hour in the weekly call. Send three points beforehand.',
  },
  'Suggest changes to': {
    description: 'Smallest useful change first. Who would have to agree?',
  },
  Document: {
    description:
      'So that somebody new finds their way:\n\n1. What it is for\n2. Where to click\n3. Whom to ask when it fails',
  },
  Simplify: {
    description: 'It takes nine steps today. Four of them nobody can explain any more.',
  },
};

/** Notes that fit any task. */
export const GENERAL_NOTES: string[] = [
  'Same as last time, only with the new logo.',
  'Details are in the mail from Tuesday. Ask Aoife if you can’t find it.',
  'Please log your time on this one, the client pays by the hour.',
  'Not urgent, but good to have before the holidays.',
  'Two hours at the most. If it takes longer, let’s talk first.',
  'Came up in the weekly call:\n\n> Could this be a little easier to find?',
  'Done when somebody else has tried it once.',
  'Wait for the texts, they should arrive this week.',
  '**Careful:** the old version is still in use in two places.',
  'Please write down what you changed, we need it for the report.',
  'Start with the smallest part and show it early.',
  'The client has seen a first version and liked it.',
  'Three things:\n\n- what it costs\n- who does it\n- when it is ready',
  'We tried this in spring and stopped halfway. The notes are in the comments.',
  'Take the template from the files.',
  'Check with the people who use it every day before you change anything.',
  'Left over from the last round.',
  'This one belongs together with the task below it.',
];
