import { BUILD_CONFIG } from '../../build-config';
import type { ActivityCategory } from '../records/activity';
import { tableOf } from './table';

const { serviceDomain, centralWebHost } = BUILD_CONFIG;

/** Sites by what people do there, for browsers. A site counts for all that ends in its name. */
export const DOMAIN_CATEGORY_MAP: ReadonlyMap<string, ActivityCategory> = tableOf([
  [
    'research',
    `
      developer.mozilla.org devdocs.io stackoverflow.com stackexchange.com superuser.com
      serverfault.com medium.com dev.to hashnode.dev css-tricks.com smashingmagazine.com
      freecodecamp.org w3schools.com news.ycombinator.com lobste.rs reddit.com quora.com
      wikipedia.org britannica.com arxiv.org scholar.google.com researchgate.net jstor.org
      semanticscholar.org coursera.org udemy.com edx.org khanacademy.org pluralsight.com
      youtube.com vimeo.com openai.com anthropic.com huggingface.co kaggle.com linkedin.com x.com
    `,
  ],
  [
    'planning',
    `
      linear.app atlassian.net jira.com trello.com asana.com monday.com clickup.com basecamp.com
      shortcut.com height.app wrike.com smartsheet.com ${serviceDomain} ${centralWebHost}
      productboard.com aha.io roadmunk.com canny.io airfocus.com youtrack.cloud plane.so
      hubspot.com salesforce.com pipedrive.com zoho.com zendesk.com freshdesk.com helpscout.com
      intercom.com
    `,
  ],
  [
    'devops',
    `
      console.aws.amazon.com aws.amazon.com console.cloud.google.com portal.azure.com
      cloud.digitalocean.com linode.com hetzner.com heroku.com render.com railway.app fly.io
      vercel.com netlify.com cloudflare.com fastly.com sentry.io datadoghq.com newrelic.com
      grafana.com grafana.net pagerduty.com opsgenie.com circleci.com travis-ci.com buildkite.com
      github.com/actions
    `,
  ],
  [
    'communication',
    `
      mail.google.com outlook.office.com outlook.live.com mail.yahoo.com mail.proton.me
      fastmail.com hey.com slack.com discord.com chat.${serviceDomain} chat.google.com
      web.whatsapp.com web.telegram.org messenger.com messages.google.com mattermost.com
      rocket.chat zulipchat.com twist.com frontapp.com missiveapp.com superhuman.com
      app.element.io
    `,
  ],
  [
    'coding',
    `
      github.com gitlab.com bitbucket.org codeberg.org sr.ht codesandbox.io stackblitz.com
      codepen.io jsfiddle.net replit.com glitch.com play.rust-lang.org go.dev npmjs.com pypi.org
      crates.io rubygems.org packagist.org hub.docker.com
    `,
  ],
  [
    'writing',
    `
      docs.google.com drive.google.com dropbox.com onedrive.live.com sharepoint.com box.com
      notion.so notion.site confluence.com coda.io quip.com evernote.com hackmd.io gitbook.com
      readme.io roamresearch.com
    `,
  ],
  [
    'ai',
    `
      chatgpt.com chat.openai.com claude.ai gemini.google.com aistudio.google.com perplexity.ai
      copilot.microsoft.com poe.com you.com chat.mistral.ai chat.deepseek.com grok.com phind.com
      github.com/copilot
    `,
  ],
  [
    'meeting',
    `
      zoom.us us02web.zoom.us us04web.zoom.us us05web.zoom.us us06web.zoom.us meet.google.com
      teams.microsoft.com teams.live.com webex.com whereby.com meet.jit.si gotomeeting.com
    `,
  ],
  [
    'design',
    `
      figma.com canva.com framer.com sketch.com miro.com dribbble.com behance.net unsplash.com
      pexels.com coolors.co fonts.google.com fontawesome.com
    `,
  ],
  [
    'productivity',
    `
      sheets.google.com airtable.com office.com microsoft365.com calendar.google.com calendly.com
      cal.com todoist.com ticktick.com any.do
    `,
  ],
]);
