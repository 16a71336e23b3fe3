/** What colleagues write to each other below a task. Two of them take turns. */
export const COMMENT_THREADS: string[][] = [
  [
    'I’ve started on this. The first version will be ready tomorrow afternoon.',
    'Great, I’ll keep an hour free to look at it.',
  ],
  [
    'Can we keep the wording from last year? The client liked it.',
    'Most of it. The second half talks about the old prices.',
    'Right, then only the first half.',
  ],
  ['Looks good to me. One small thing: the date in the second line is wrong.'],
  [
    'I’d wait for the client’s answer before we go on.',
    'They called. We can start, the rest comes by mail.',
  ],
  ['Checked it on my phone as well, works fine.'],
  ['The numbers are in the files now. Could you have a look before Thursday?'],
  [
    'Who has the latest version of this?',
    'It’s in the files of the project, version 2.',
    'Found it, thanks!',
  ],
  ['This took longer than planned. I’ve logged the rest of the time on it.'],
  [
    'Is this still needed? We talked about leaving it out.',
    'Yes, but it can wait until next week.',
  ],
  ['I moved the date, the room is taken on Friday.'],
  [
    'The test fails for me when the name is longer than 40 characters.',
    'Good catch. Mended, please try again.',
    'Works now.',
  ],
  ['Halfway through. Nothing surprising so far.'],
  ['Could somebody else take this? I’m away from Wednesday.', 'I can, if you leave me your notes.'],
  ['Sent to the client. They answer within two days as a rule.'],
  ['Shall we do this in two steps?', 'Fine with me. The first step is the one that people see.'],
  ['I added three subtasks, so that we see what is left.'],
  ['Nice work! I’d only make the headline a little shorter.'],
  ['The supplier needs a decision today.', 'Take the second offer, it includes delivery.'],
];
