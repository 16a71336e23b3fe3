/** Files that can run programs or change the system. They are never opened for editing. */
export const BLOCKED_EXTENSIONS: ReadonlySet<string> = new Set(
  `exe com scr pif cpl msi msp mst msc bat cmd vb vbs vbe js jse wsf wsh ws wsc sct hta chm
  ps1 ps1xml ps2 ps2xml psc1 psc2 psd1 psm1 msh msh1 msh2 mshxml msh1xml msh2xml lnk url reg
  inf scf shb shs application appref-ms gadget settingcontent-ms library-ms search-ms
  searchconnector-ms diagcab appx appxbundle msix msixbundle dll sys drv ocx cer crt der iso
  img vhd vhdx jar jnlp app command tool terminal pkg mpkg dmg workflow action definition
  fileloc inetloc webloc osx sh bash zsh csh ksh fish run bin desktop appimage deb rpm py pyw
  pyz pyc pl rb lua tcl xll xla xlam ppa ppam wll mde accde ade adp rdp ica msu cab ppkg wsb
  theme themepack deskthemepack vsto vsix xbap mobileconfig`.split(/\s+/),
);

/** What an app would unpack beside the file, where no save is seen. */
export const ARCHIVE_EXTENSIONS: ReadonlySet<string> = new Set(
  'zip zipx 7z rar gz tgz bz2 xz tar sit sitx'.split(' '),
);
