/*
 * Lists the warehouse stock with a search box and opens a dialog to adjust one ingredient. The
 * rows are derived from the bodega prop on every render; only the search text and the id being
 * adjusted are state. A row's button sets that id, the id finds the ingredient, and the dialog
 * stays up as long as one is found. New quantities show only when the parent passes a new bodega.
 */
import { SearchX, TriangleAlert, Warehouse } from 'lucide-react'
import { useState } from 'react'
import { formatearCantidad, formatearCostoUnidad } from '@/core/cantidades/unidades.ts'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { coincideBusqueda } from '@/core/marco/buscador/coincideBusqueda.ts'
import {
  type BodegaLeida,
  estaBaja,
  existenciasVisibles,
  type RenglonExistencia,
} from '@/inventory/bodega/BodegaLeida.ts'
import { DialogoAjusteBodega } from '@/inventory/bodega/DialogoAjusteBodega.tsx'
import { Button } from '@/ui/Button.tsx'
import { EntradaBusqueda } from '@/ui/EntradaBusqueda.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface ExistenciasBodegaProps {
  readonly bodega: BodegaLeida
  readonly onAjustado: () => Promise<unknown>
}

export function ExistenciasBodega({ bodega, onAjustado }: ExistenciasBodegaProps) {
  // Null while no dialog is open. It holds the id and not the row, so an open dialog gets the
  // quantity from the latest bodega and not a copy from the moment of the click.
  const [ajustando, setAjustando] = useState<string | null>(null)
  const [busqueda, setBusqueda] = useState('')
  // The full list, before the search: it decides whether the search box shows and feeds the
  // dialog, so typing a search can neither hide the box nor change the quantity being adjusted.
  const renglones = existenciasVisibles(bodega.existencias, bodega.insumos)
  const hallados = renglones.filter(({ nombre }) => coincideBusqueda(nombre, busqueda))
  // Looked up among all ingredients, not among the rows: if a reload drops the row, the dialog
  // stays and its existencia falls back to 0.
  const insumo = bodega.insumos.find(({ id }) => id === ajustando)
  // The empty warehouse is checked before the search: without rows hallados is empty too, and the
  // message about the search would appear instead.
  return (
    <Seccion
      titulo="Existencias en bodega"
      descripcion="El costo promedio se recalcula con cada compra y es el costo que usan las recetas."
      accion={
        renglones.length > 0 && (
          <EntradaBusqueda
            aria-label="Buscar insumos"
            placeholder="Buscar insumo…"
            valor={busqueda}
            onCambio={setBusqueda}
            className="max-sm:w-full sm:w-72"
          />
        )
      }
    >
      {renglones.length === 0 ? (
        <EstadoVacio
          icono={Warehouse}
          titulo={'La bodega está vacía. Registra tu primera compra en "Entrada".'}
        />
      ) : hallados.length === 0 ? (
        <EstadoVacio icono={SearchX} titulo="Ningún insumo coincide con esta búsqueda." />
      ) : (
        <Tabla>
          <thead>
            <tr>
              <CeldaTitulo>Insumo</CeldaTitulo>
              <CeldaTitulo className="text-right">Existencia</CeldaTitulo>
              <CeldaTitulo className="text-right @max-2xl:hidden">Costo promedio</CeldaTitulo>
              <CeldaTitulo className="text-right @max-2xl:hidden">Valor</CeldaTitulo>
              <CeldaTitulo className="text-right @max-2xl:hidden">Mínimo</CeldaTitulo>
              <CeldaTitulo>
                <span className="sr-only">Ajustar</span>
              </CeldaTitulo>
            </tr>
          </thead>
          <tbody>
            {hallados.map((renglon) => (
              <FilaExistencia
                key={renglon.ingredient_id}
                renglon={renglon}
                onAjustar={() => setAjustando(renglon.ingredient_id)}
              />
            ))}
          </tbody>
        </Tabla>
      )}
      {insumo && (
        <DialogoAjusteBodega
          bodegaId={bodega.id}
          insumo={insumo}
          existencia={renglones.find(({ ingredient_id }) => ingredient_id === insumo.id)?.cantidad ?? 0}
          onGuardado={onAjustado}
          onCerrar={() => setAjustando(null)}
        />
      )}
    </Seccion>
  )
}

interface FilaExistenciaProps {
  readonly renglon: RenglonExistencia
  readonly onAjustar: () => void
}

function FilaExistencia({ renglon, onAjustar }: FilaExistenciaProps) {
  // cantidad and costo_promedio both refer to the ingredient's own unit, so their product is the
  // value: 2000 g at 0.15 per gram is 300. A minimo of 0 shows as a dash in its column and is left
  // out under the name.
  const { nombre, unidad, cantidad, costo_promedio, minimo } = renglon
  // Used twice: narrow containers hide the cost and minimum columns and show both under the name
  // instead. The value appears only in its column.
  const costo = formatearCostoUnidad(costo_promedio, unidad)
  return (
    <Fila>
      <Celda className="font-medium">
        <span className="flex flex-wrap items-center gap-x-2 gap-y-1">
          {nombre}
          {estaBaja(renglon) && (
            <Insignia tono="alerta">
              <TriangleAlert aria-hidden />
              Bajo
            </Insignia>
          )}
        </span>
        <span className="block text-xs font-normal text-muted-foreground @2xl:hidden">
          {costo}
          {minimo > 0 && ` · Mínimo ${formatearCantidad(minimo, unidad)}`}
        </span>
      </Celda>
      <Celda className="text-right font-medium whitespace-nowrap">
        {formatearCantidad(cantidad, unidad)}
      </Celda>
      <Celda className="text-right @max-2xl:hidden">{costo}</Celda>
      <Celda className="text-right @max-2xl:hidden">{formatearMoneda(cantidad * costo_promedio)}</Celda>
      <Celda className="text-right @max-2xl:hidden">
        {minimo > 0 ? formatearCantidad(minimo, unidad) : '—'}
      </Celda>
      <Celda className="py-1.5 text-right">
        <Button
          variant="outline"
          size="sm"
          aria-label={`Ajustar ${nombre}`}
          onClick={onAjustar}
          className="pointer-coarse:h-11"
        >
          Ajustar
        </Button>
      </Celda>
    </Fila>
  )
}
