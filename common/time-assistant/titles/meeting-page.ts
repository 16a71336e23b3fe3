/** As browsers show them; what follows is the browser's own name. */
const MEETING_PAGES = [
  /^(?:\(\d+\) )?Meet\s[-–—]\s/i,
  /(?:^|\s[-–—|]\s)(?:Google Meet|Microsoft Teams|Zoom (?:Meeting|Webinar)|Webex|Whereby|Jitsi Meet|GoToMeeting|BlueJeans)(?=$|\s[-–—|]\s)/i,
];

/** Whether a page's title is that of a video meeting. */
export const isMeetingPage = (title: string): boolean =>
  MEETING_PAGES.some((page) => page.test(title));
