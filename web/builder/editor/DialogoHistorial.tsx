/*
 * Lists the stored versions of a company's site and hands the chosen one to onRestaurar. The list
 * is loaded on mount and whenever companyId changes; if that fails, the person is told and the
 * dialog closes. A restore locks the buttons of all rows until it ends, and its answer decides
 * whether the dialog closes or stays for another try.
 */
import { useEffect, useEffectEvent, useState } from 'react'
import { esSitio, leerSitio } from '@/builder/documento/Sitio.ts'
import { listarVersiones, type VersionSitio } from '@/builder/guardado/listarVersiones.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'
import { Insignia } from '@/ui/Insignia.tsx'

interface DialogoHistorialProps {
  readonly companyId: string
  readonly onCerrar: () => void
  /** True once the version is in the editor. */
  readonly onRestaurar: (version: VersionSitio) => Promise<boolean>
}

/** What was published before, or gave way to another design, to go back to. */
export function DialogoHistorial({ companyId, onCerrar, onRestaurar }: DialogoHistorialProps) {
  // Null means still loading, while an empty list means there is nothing to show; the two are
  // drawn differently.
  const [versiones, setVersiones] = useState<readonly VersionSitio[] | null>(null)
  // The id of the version being restored: its row shows as busy, and any value but null disables
  // every row.
  const [restaurando, setRestaurando] = useState<string | null>(null)

  // As an effect event it sees the latest onCerrar without being a dependency. BarraEditor passes
  // a new function on each render, which would otherwise load the list again each time.
  const alFallar = useEffectEvent((causa: unknown) => {
    avisar.error(mensajeDeError(causa))
    onCerrar()
  })
  useEffect(() => {
    // Each run of the effect has its own flag, so an answer that comes after closing or after a
    // change of company is ignored.
    let vigente = true
    listarVersiones(companyId).then(
      (lista) => vigente && setVersiones(lista),
      (causa) => vigente && alFallar(causa),
    )
    return () => {
      vigente = false
    }
  }, [companyId])

  async function restaurar(version: VersionSitio): Promise<void> {
    setRestaurando(version.id)
    if (await onRestaurar(version)) onCerrar()
    setRestaurando(null)
  }

  // Takes the first entry that is not a draft, so it relies on the list coming newest first. With
  // the origins "borrador", "editor", "ia" the badge goes to the second.
  const publicada = versiones?.find(({ origen }) => origen !== 'borrador')
  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Historial de versiones"
      descripcion="Cada vez que publicas se guarda una versión (las últimas 30), y también lo que estaba sin publicar cuando otro diseño toma su lugar. Al restaurar, pasa al editor: la revisas y la publicas."
    >
      {!versiones && <Cargando />}
      {versiones?.length === 0 && (
        <p className="py-6 text-center text-sm text-muted-foreground">Todavía no hay versiones publicadas.</p>
      )}
      <ol className="divide-y">
        {versiones?.map((version) => (
          <li key={version.id} className="flex items-center gap-3 py-3">
            <div className="min-w-0 flex-1">
              <p className="flex flex-wrap items-center gap-2 text-sm font-medium">
                {formatearFecha(version.created_at, 'momento')}
                {version === publicada && <Insignia tono="exito">Publicada ahora</Insignia>}
              </p>
              <p className="text-sm text-muted-foreground">
                {nombreDeOrigen(version.origen)} ·{' '}
                {cuantos(
                  esSitio(version.sitio) ? leerSitio(version.sitio).secciones.length : 0,
                  'sección',
                  'secciones',
                )}
              </p>
            </div>
            <Button
              variant="outline"
              disabled={restaurando !== null}
              ocupado={restaurando === version.id}
              onClick={() => void restaurar(version)}
            >
              Restaurar
            </Button>
          </li>
        ))}
      </ol>
    </Dialogo>
  )
}

/**
 * An origin not named here reads as "Publicada" instead of failing.
 */
function nombreDeOrigen(origen: string): string {
  if (origen === 'editor') return 'Desde el editor'
  if (origen === 'borrador') return 'Sin publicar'
  return origen === 'ia' ? 'Con IA' : 'Publicada'
}
