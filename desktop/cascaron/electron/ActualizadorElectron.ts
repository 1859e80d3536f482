import electronUpdater from 'electron-updater'
import type { Actualizador, AjustesDeActualizador } from '../../actualizaciones/Actualizador.ts'
import { comprobarFirma } from '../../actualizaciones/comprobarFirma.ts'

/** Takes no update without the feed's digest or the signature of the publisher that the installer was built for. */
export function cargarActualizador(): Actualizador {
  const { autoUpdater, NsisUpdater } = electronUpdater
  // The library's own examination lets everything pass where PowerShell does not answer.
  if (autoUpdater instanceof NsisUpdater) autoUpdater.verifyUpdateCodeSignature = comprobarFirma
  return {
    configurar(ajustes: AjustesDeActualizador) {
      autoUpdater.setFeedURL({ provider: 'generic', url: ajustes.carpeta })
      autoUpdater.autoDownload = ajustes.descargarSola
      autoUpdater.autoInstallOnAppQuit = ajustes.instalarAlSalir
      autoUpdater.allowDowngrade = ajustes.permitirAnteriores
      autoUpdater.allowPrerelease = ajustes.permitirPreliminares
      autoUpdater.disableWebInstaller = ajustes.soloInstaladorCompleto
      autoUpdater.logger = ajustes.registro
    },
    alDescargar: (oyente) => autoUpdater.on('update-downloaded', ({ version }) => oyente(version)),
    alFallar: (oyente) => autoUpdater.on('error', oyente),
    async buscar() {
      const hallada = await autoUpdater.checkForUpdates()
      // `alFallar` hears of a download that fails.
      hallada?.downloadPromise?.catch(() => {})
    },
    instalarYReiniciar: () => autoUpdater.quitAndInstall(true, true),
  }
}
