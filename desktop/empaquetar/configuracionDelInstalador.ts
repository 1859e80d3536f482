import { join } from 'node:path'
import { URL_ACTUALIZACIONES } from '../actualizaciones/iniciarActualizaciones.ts'

interface Instalador {
  readonly electron: string
  /** The name in the certificate that signs the installer. Registers take updates from nobody else. */
  readonly editor: string
  readonly salida: string
}

/** What the packaging program is told. */
export const configuracionDelInstalador = ({ electron, editor, salida }: Instalador) => ({
  appId: 'mx.tavrix.caja',
  productName: 'Tavrix Caja',
  electronVersion: electron,
  directories: { output: salida },
  files: ['package.json', 'desktop/**', 'dist/**'],
  beforePack: join(import.meta.dirname, 'antesDeEmpaquetar.ts'),
  // Registers refuse an update without a signature, so one unsigned installer would be the last they ever take.
  forceCodeSigning: true,
  publish: { provider: 'generic', url: URL_ACTUALIZACIONES },
  // Without blanks: registers and the download page name the file in an address.
  // biome-ignore lint/suspicious/noTemplateCurlyInString: the packaging program fills it in.
  artifactName: 'Tavrix-Caja-Setup-${version}.${ext}',
  win: {
    target: [{ target: 'nsis', arch: ['x64'] }],
    icon: 'desktop/icono.png',
    verifyUpdateCodeSignature: true,
    signtoolOptions: { publisherName: [editor], signingHashAlgorithms: ['sha256'] },
  },
  nsis: {
    oneClick: true,
    perMachine: false,
    installerLanguages: ['es_ES'],
    // The sales that still wait for the network lie among the app's data.
    deleteAppDataOnUninstall: false,
  },
})
