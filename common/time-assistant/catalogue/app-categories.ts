import type { ActivityCategory } from '../records/activity';
import { tableOf } from './table';

/** Apps by what people do in them. Of two ids that both stand in an app's, the longer counts; then the earlier. */
export const APP_CATEGORY_MAP: ReadonlyMap<string, ActivityCategory> = tableOf([
  [
    'coding',
    `
      code visual-studio-code code-insiders vscodium cursor zed windsurf intellij-idea intellij
      webstorm phpstorm pycharm rubymine goland rider clion datagrip appcode xcode android-studio
      visual-studio sublime-text sublime-merge atom brackets nova vim neovim nvim macvim emacs
      textmate bbedit notepad++ notepadplusplus unity unity-hub unreal-engine godot fleet positron
      helix lapce zed-preview jupyter jupyter-notebook jupyterlab rstudio matlab spyder eclipse
      netbeans rad-studio cursor-nightly terminal iterm2 iterm warp hyper alacritty kitty wezterm
      tabby windows-terminal powershell cmd git-bash github-desktop sourcetree tower fork
      gitkraken smartgit postman insomnia paw bruno rapidapi tableplus sequel-pro sequel-ace
      dbeaver mongodb-compass redis-insight pgadmin mysql-workbench
    `,
  ],
  [
    'devops',
    `
      docker docker-desktop orbstack rancher-desktop lens k9s colima podman-desktop podman
      minikube kubectl terraform vagrant virtualbox vmware-fusion parallels-desktop utm cyberduck
      transmit forklift filezilla
    `,
  ],
  [
    'design',
    `
      figma sketch adobe-xd xd framer invision principle protopie zeplin abstract canva photoshop
      adobe-photoshop illustrator adobe-illustrator indesign adobe-indesign lightroom
      adobe-lightroom after-effects premiere-pro adobe-premiere-pro audition animate
      affinity-designer affinity-photo affinity-publisher pixelmator-pro pixelmator procreate
      blender cinema-4d maya final-cut-pro davinci-resolve screen-studio screenflow camtasia loom
      obs obs-studio imovie descript capcut runway runwayml motion compressor logic-pro garageband
      ableton-live ableton reaper pro-tools cleanshot-x cleanshotx shottr kap rive spline
      origami-studio lottie-lab vectornator linearity-curve autocad sketchup modyfi
    `,
  ],
  [
    'writing',
    `
      notion obsidian bear ulysses ia-writer typora craft logseq roam-research dendron scrivener
      drafts day-one evernote onenote microsoft-onenote apple-notes notes stickies simplenote
      google-docs microsoft-word word pages libreoffice-writer mellel markdown reflect mem
      capacities anytype hackmd quip joplin standardnotes standard-notes appflowy tana amplenote
      supernotes zavala
    `,
  ],
  [
    'productivity',
    `
      microsoft-excel excel numbers google-sheets libreoffice-calc airtable microsoft-powerpoint
      powerpoint keynote google-slides libreoffice-impress pitch beautiful-ai things things-3
      todoist omnifocus tick-tick ticktick microsoft-to-do reminders apple-reminders fantastical
      calendar apple-calendar bluemail cron amie sunsama morgen timing rize tempo akiflow
      motion-app clockwise reclaim vimcal 1password 1password-7 bitwarden lastpass dashlane keeper
      keepassxc proton-pass enpass lumivane-desktop lumivanedesktop lumivane-desktop-modern
    `,
  ],
  ['writing', `lumivane-dunmore lumivanedunmore`],
  ['planning', `lumivane-kestrin lumivanekestrin`],
  [
    'communication',
    `
      lumivane-orvell lumivaneorvell lumivaneorvell-canary lumivaneorvellcanary
      lumivane-orvell-canary slack discord discord-canary discord-ptb messages imessage ichat
      whatsapp telegram signal element mattermost rocket-chat rocketchat chanty google-chat
      facebook-messenger messenger wire threema viber line kakaotalk kakao-talk wechat zulip twist
      flock mail apple-mail outlook microsoft-outlook thunderbird spark airmail canary-mail
      mimestream edison-mail newton hey superhuman shortwave missive front proton-mail protonmail
      tuta tutanota
    `,
  ],
  [
    'planning',
    `
      linear jira jira-software asana trello clickup monday basecamp height shortcut lumivane
      productboard aha roadmunk plane pivotal-tracker pivotaltracker youtrack wrike smartsheet
      notion-calendar
    `,
  ],
  [
    'meeting',
    `
      zoom zoomus zoom.us zoom-workplace zoom-meetings zoom-meeting google-meet microsoft-teams
      ms-teams teams webex cisco-webex skype facetime around tandem whereby gather bluejeans
      gotomeeting jitsi jitsi-meet huddle pop tuple pluralsight-flow
    `,
  ],
  [
    'research',
    `
      preview adobe-acrobat acrobat adobe-reader skim pdf-expert readdle-pdf-expert kindle books
      apple-books zotero mendeley devonthink papers goodnotes notability readwise instapaper
      pocket matter reader
    `,
  ],
  [
    'ai',
    `
      chatgpt claude perplexity copilot claude-code codewhisperer gemini github-copilot bard
    `,
  ],
  ['research', `ollama`],
  ['productivity', `raycast`],
]);
