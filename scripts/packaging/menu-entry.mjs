/** The application's place among the programs of a Linux desktop, which also opens the links of its scheme. */
export function menuEntry({ productName, executableName, protocolScheme }) {
  return `[Desktop Entry]
Type=Application
Name=${productName}
GenericName=AI Agent
Exec=${executableName} %u
Terminal=false
Categories=Development;
MimeType=x-scheme-handler/${protocolScheme};
StartupWMClass=${executableName}
Icon=${executableName}
`;
}
