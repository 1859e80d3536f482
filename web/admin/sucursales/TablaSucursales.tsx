import { MapPinned, Pencil, Trash2 } from 'lucide-react'
import type { SucursalGuardada } from '@/admin/sucursales/SucursalGuardada.ts'
import { poligonoZona } from '@/ordering/entrega/zonaDeReparto.ts'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

interface TablaSucursalesProps {
  /**
   * Drawn in the order given. An empty list gets one row of text, whose `colSpan` of 7 has to
   * follow the number of headings.
   */
  readonly sucursales: readonly SucursalGuardada[]
  readonly onZona: (sucursal: SucursalGuardada) => void
  readonly onEditar: (sucursal: SucursalGuardada) => void
  /**
   * Only reports the click. The button stands on every row, with history or without, so whether
   * the branch may go is decided by whoever receives it.
   */
  readonly onEliminar: (sucursal: SucursalGuardada) => void
}

/** The restaurant's branches. On a phone what has no column stands below the name. */
export function TablaSucursales({ sucursales, onZona, onEditar, onEliminar }: TablaSucursalesProps) {
  // Columns leave in two steps: identifier and WhatsApp below 4xl, then address, delivery and
  // status below 2xl. A heading and its cells need the same class, or the columns shift against
  // each other.
  return (
    <Tabla>
      <thead>
        <tr>
          <CeldaTitulo>Nombre</CeldaTitulo>
          <CeldaTitulo className="@max-4xl:hidden">Identificador</CeldaTitulo>
          <CeldaTitulo className="@max-2xl:hidden">Dirección</CeldaTitulo>
          <CeldaTitulo className="@max-4xl:hidden">WhatsApp</CeldaTitulo>
          <CeldaTitulo className="@max-2xl:hidden">Reparto</CeldaTitulo>
          <CeldaTitulo className="@max-2xl:hidden">Estado</CeldaTitulo>
          <CeldaTitulo className="text-right">Acciones</CeldaTitulo>
        </tr>
      </thead>
      <tbody>
        {sucursales.length === 0 && (
          <Fila>
            <Celda colSpan={7} className="py-8 text-center text-muted-foreground">
              Aún no hay sucursales. Crea la primera.
            </Celda>
          </Fila>
        )}
        {sucursales.map((sucursal) => {
          // The `id` is the row's key, so a row stays with its branch when the order changes. A
          // null address or number shows as a dash, and so does an empty one.
          const { id, name, slug, address, whatsapp } = sucursal
          return (
            <Fila key={id}>
              <Celda className="font-medium">
                {name}
                <span className="mt-1 flex flex-wrap gap-1 @2xl:hidden">
                  <Zona sucursal={sucursal} />
                  <Estado sucursal={sucursal} />
                </span>
              </Celda>
              <Celda className="text-muted-foreground @max-4xl:hidden">{slug}</Celda>
              <Celda className="@max-2xl:hidden">{address || '—'}</Celda>
              <Celda className="@max-4xl:hidden">{whatsapp || '—'}</Celda>
              <Celda className="@max-2xl:hidden">
                <Zona sucursal={sucursal} />
              </Celda>
              <Celda className="@max-2xl:hidden">
                <Estado sucursal={sucursal} />
              </Celda>
              <Celda className="py-1 text-right whitespace-nowrap">
                <BotonIcono
                  icono={MapPinned}
                  title="Zona de reparto"
                  etiqueta={`Zona de reparto de ${name}`}
                  onClick={() => onZona(sucursal)}
                />
                <BotonIcono
                  icono={Pencil}
                  title="Editar"
                  etiqueta={`Editar ${name}`}
                  onClick={() => onEditar(sucursal)}
                />
                <BotonIcono
                  icono={Trash2}
                  title="Eliminar (solo sin historial)"
                  etiqueta={`Eliminar ${name}`}
                  onClick={() => onEliminar(sucursal)}
                />
              </Celda>
            </Fila>
          )
        })}
      </tbody>
    </Tabla>
  )
}

interface DeSucursal {
  readonly sucursal: SucursalGuardada
}

function Zona({ sucursal }: DeSucursal) {
  // The badge depends on what `poligonoZona` makes of the stored value, not on the column being
  // filled: a value from which it gets nothing counts as no zone.
  return poligonoZona(sucursal.delivery_zone) ? (
    <Insignia tono="info">Zona definida</Insignia>
  ) : (
    <Insignia>Sin zona</Insignia>
  )
}

function Estado({ sucursal }: DeSucursal) {
  // Closed branches are listed too, and this badge is what tells them apart.
  return sucursal.is_active ? <Insignia tono="exito">Activa</Insignia> : <Insignia>Inactiva</Insignia>
}
