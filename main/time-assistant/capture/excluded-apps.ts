/** What nobody works in: parts of the system, its small tools, password managers and players. */
export const EXCLUDED_APPS: readonly string[] = `
  explorer; explorer.exe; Windows Explorer; Task Manager; Taskmgr; Taskmgr.exe;
  ShellExperienceHost; ShellExperienceHost.exe; Windows Shell Experience Host; SearchHost;
  SearchHost.exe; SearchUI; SearchUI.exe; SearchApp; StartMenuExperienceHost;
  StartMenuExperienceHost.exe; LockApp; LockApp.exe; LogonUI; LogonUI.exe; CredentialUIBroker;
  CredentialUIBroker.exe; consent; consent.exe; SystemSettings; SystemSettings.exe;
  Windows Security; SecurityHealthSystray; WindowsDefender; Windows Defender; ms-settings;
  control; control.exe; mmc; mmc.exe; ScreenClippingHost; ScreenClippingHost.exe; SnippingTool;
  SnippingTool.exe; Snipping Tool; Cortana; Widgets; Widgets.exe; Microsoft Copilot; Copilot;
  WinStore.App; Microsoft Store; TabTip; TabTip.exe; InputApp; ApplicationFrameHost;
  ApplicationFrameHost.exe; rundll32; rundll32.exe; regedit; regedit.exe; Registry Editor;
  eventvwr; eventvwr.exe; Event Viewer; services.msc; Services; devmgmt.msc; Device Manager;
  taskschd.msc; Task Scheduler; compmgmt.msc; Computer Management; msinfo32; msinfo32.exe;
  System Information; dxdiag; dxdiag.exe; DirectX Diagnostic Tool; cleanmgr; cleanmgr.exe;
  Disk Cleanup; resmon; resmon.exe; Resource Monitor; perfmon; perfmon.exe; Performance Monitor;
  mstsc; mstsc.exe; Remote Desktop Connection; winver; winver.exe; Microsoft.Photos;
  Microsoft Photos; Photos; Microsoft.WindowsCamera; Camera; Microsoft.Paint; Paint; mspaint;
  mspaint.exe; Paint 3D; PaintStudio.View; 3D Viewer; Microsoft.Microsoft3DViewer;
  Microsoft.WindowsMaps; Maps; Microsoft.WindowsSoundRecorder; Voice Recorder;
  Microsoft.WindowsAlarms; Alarms & Clock; Microsoft.ZuneVideo; Movies & TV;
  Microsoft.ZuneMusic; Groove Music; Microsoft.WindowsFeedbackHub; Feedback Hub;
  Microsoft.GetHelp; Get Help; Microsoft.Getstarted; Tips; Character Map; charmap; charmap.exe;
  Windows Media Player; wmplayer; wmplayer.exe; Xbox; Xbox Game Bar; GameBar; GameBarFTServer;
  PhoneExperienceHost; YourPhone; Phone Link; SystemUIServer; CoreServicesUIAgent;
  AirPlayUIAgent; OSDUIHelper; WiFiAgent; BluetoothUIServer; UserNotificationCenter;
  NotificationCenter; Notification Center; Control Center; Finder; Dock; System Settings;
  System Preferences; Activity Monitor; Disk Utility; Console; Screenshot; Installer;
  Archive Utility; Spotlight; Siri; SiriNCService; Dictation; loginwindow; ScreenSaverEngine;
  LockScreen; SecurityAgent; Keychain Access; universalAccessAuthWarn; Touch Bar agent;
  TouchBarAgent; TouchBarServer; ControlStrip; Preview; Image Capture; ColorSync Utility;
  Digital Color Meter; Font Book; Grapher; Audio MIDI Setup; Bluetooth File Exchange;
  VoiceOver Utility; Migration Assistant; Boot Camp Assistant; AirPort Utility; Screen Sharing;
  Automator; Script Editor; Terminal Bell; Ticket Viewer; Feedback Assistant;
  System Image Utility; Directory Utility; Network Utility; RAID Utility; Wireless Diagnostics;
  Storage Management; About This Mac; Software Update; Printer Setup Utility; DVD Player;
  Photo Booth; Chess; Home; News; Stocks; Find My; FindMy; Shortcuts; Clock; Freeform;
  Voice Memos; 1Password; 1Password 7; 1Password 8; Bitwarden; LastPass; Dashlane; KeePass;
  KeePassXC; Proton Pass; Enpass; iCloud Passwords; Passwords; Spotify; Apple Music; Music;
  iTunes; VLC; VLC media player; IINA; QuickTime Player; Netflix; Disney+; Plex; TV; Podcasts;
  FaceTime; Steam; Epic Games Launcher; App Store; Calculator; Calculator.exe; Weather;
`
  .split(';')
  .map((name) => name.trim().replace(/\s+/g, ' ').toLowerCase())
  .filter(Boolean);
