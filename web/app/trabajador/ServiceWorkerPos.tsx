/*
 * Starts the offline mode and prepares the notices on the staff's paths, where it also shows the
 * connection notice.
 */
import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { AvisoSinConexion } from '@/app/trabajador/AvisoSinConexion.tsx'
import { activarModoSinInternet } from '@/app/trabajador/registro.ts'
import { enPos } from '@/core/empresa/proveedor/empresaDeLaPagina.ts'
import { prepararAvisos } from '@/ui/avisos.tsx'

/** The staff's screens work without network; the public site does not. */
export function ServiceWorkerPos() {
  const deTrabajo = enPos(useLocation().pathname)
  // Depends on the yes or no, not on the path, so going from one staff screen to another does not
  // run it again.
  useEffect(() => {
    if (!deTrabajo) return
    activarModoSinInternet()
    void prepararAvisos()
  }, [deTrabajo])
  return deTrabajo ? <AvisoSinConexion /> : null
}
