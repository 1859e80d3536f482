/*
 * Shows the current company's promotions as cards and opens the dialog that makes or edits one.
 * Deleting and switching run through hacer, which marks the card as busy, waits for the write and
 * reads the list again. The dialog writes by itself and asks for a new reading through onGuardada.
 * Nothing is changed in advance: a card shows what the list last said.
 */
import { Plus, Tag } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { useLectura } from '@/core/backend/useLectura.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import type { Categoria } from '@/menu/carta/leerCarta.ts'
import { DialogoPromocion } from '@/menu/promociones/DialogoPromocion.tsx'
import type { Promocion } from '@/menu/promociones/Promocion.ts'
import { activarPromocion, eliminarPromocion, leerPromociones } from '@/menu/promociones/promocionGuardada.ts'
import { TarjetaPromocion } from '@/menu/promociones/TarjetaPromocion.tsx'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface PromocionesAdminProps {
  readonly categorias: readonly Categoria[]
}

/** The restaurant's promotions, also those that are off. */
export function PromocionesAdmin({ categorias }: PromocionesAdminProps) {
  const empresa = idEmpresaActual()
  const {
    datos: promociones,
    falla,
    cargar: cargarPromociones,
  } = useLectura({
    clave: ['promociones-admin', empresa],
    // The fallback is there for the type; activa keeps the query from running without a company.
    leer: () => leerPromociones(empresa ?? ''),
    activa: empresa !== null,
  })
  // Null is a closed dialog, while an object holding a null promocion is one open for a new
  // promotion. The wrapper keeps the two apart.
  const [enForma, setEnForma] = useState<{ readonly promocion: Promocion | null } | null>(null)
  // A set, because several cards can be busy at once. It is replaced and not changed in place, so
  // that React notices.
  const [ocupadas, setOcupadas] = useState<ReadonlySet<string>>(new Set())

  /** Does something to one promotion, which takes no other press until the list tells the outcome. */
  async function hacer(id: string, accion: () => Promise<void>, exito?: string): Promise<void> {
    setOcupadas((actuales) => new Set(actuales).add(id))
    try {
      await accion()
      if (exito) avisar.exito(exito)
    } catch (causa) {
      // The error ends here, so the reading and the release below also follow a failed action.
      avisar.error('Error', { descripcion: mensajeDeError(causa) })
    }
    await cargarPromociones()
    // Starts from the set as it is now and not as it was before the waiting, so that cards which
    // became busy in between stay so.
    setOcupadas((actuales) => new Set([...actuales].filter((otra) => otra !== id)))
  }

  return (
    <div className="grid gap-4">
      <div className="flex justify-end">
        <Button onClick={() => setEnForma({ promocion: null })} className="max-sm:w-full">
          <Plus aria-hidden />
          Nueva Promoción
        </Button>
      </div>
      {!promociones ? (
        <>
          <AvisoDeLectura falla={falla} />
          <div role="status" aria-label="Cargando" className="grid gap-4 sm:grid-cols-2 xl:grid-cols-3">
            <Esqueleto className="h-64 rounded-xl" />
            <Esqueleto className="h-64 rounded-xl" />
            <Esqueleto className="h-64 rounded-xl" />
          </div>
        </>
      ) : promociones.length === 0 ? (
        <EstadoVacio
          icono={Tag}
          titulo="No hay promociones"
          texto="Crea tu primera promoción para comenzar"
        />
      ) : (
        <div className="grid gap-4 sm:grid-cols-[repeat(auto-fill,minmax(18rem,1fr))]">
          {promociones.map((promocion) => {
            const { id } = promocion
            return (
              <TarjetaPromocion
                key={id}
                promocion={promocion}
                ocupada={ocupadas.has(id)}
                onEditar={() => setEnForma({ promocion })}
                onEliminar={() => void hacer(id, () => eliminarPromocion(id), 'Promoción eliminada')}
                onActivar={(activa) => void hacer(id, () => activarPromocion(id, activa))}
              />
            )
          })}
        </div>
      )}
      {enForma && (
        <DialogoPromocion
          promocion={enForma.promocion}
          categorias={categorias}
          onGuardada={() => void cargarPromociones()}
          onCerrar={() => setEnForma(null)}
        />
      )}
    </div>
  )
}
