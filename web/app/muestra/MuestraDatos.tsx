/*
 * Shows how data is presented: a strip of figures, tabs with a table, cards, empty, failed and
 * loading states, a long virtual list, and people with their badges. All figures are fixed texts,
 * already formatted, so nothing is added up or fetched. The component has no state of its own;
 * which tab is open is left to the tabs, which are told only where to start.
 */
import { ReceiptText, Soup, Truck } from 'lucide-react'
import { Apartado } from '@/app/muestra/Apartado.tsx'
import { StatStrip } from '@/core/marco/StatStrip.tsx'
import { Avatar } from '@/ui/Avatar.tsx'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { Esqueleto } from '@/ui/Esqueleto.tsx'
import { EsqueletoLista } from '@/ui/EsqueletoLista.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { ListaVirtual } from '@/ui/ListaVirtual.tsx'
import { ListaPestanas, PanelPestana, Pestana, Pestanas } from '@/ui/Pestanas.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

/**
 * The name of the table is the row's key, so two accounts may not share it. The const assertion
 * keeps each tone a literal, which the badge needs in order to accept it; as a plain string it
 * would not match a fixed set of tones. Totals are texts and are shown as they stand, so a changed
 * amount must be written with its sign and separators.
 */
const CUENTAS = [
  { mesa: 'Mesa 4', mesero: 'Daniela Fuentes', tono: 'alerta', estado: 'En cocina', total: '$1,248.00' },
  { mesa: 'Mesa 12', mesero: 'Iván Castañeda', tono: 'exito', estado: 'Servida', total: '$486.50' },
  { mesa: 'Para llevar', mesero: 'Rocío Valdés', tono: 'peligro', estado: 'Retrasada', total: '$96.00' },
] as const

/**
 * Two vocabularies of tones meet here and must not be mixed up: the strip of figures is given
 * English words such as "success" and "warning", while the badges and the status chip are given
 * Spanish ones such as "exito" and "alerta".
 */
export function MuestraDatos() {
  // A tab and its panel find each other by an equal value, so renaming one means renaming both.
  // The last tab is disabled and has no panel. The stock list has 2000 entries, from "Ingrediente
  // 1" to "Ingrediente 2000"; the number makes each name unique, which is why the name can be its
  // own key. Its panel has a fixed height and scrolls by itself, so the list does not stretch the
  // page. The loading card is marked busy and labelled, because its grey shapes say nothing to a
  // screen reader.
  return (
    <Apartado titulo="Datos">
      <StatStrip
        items={[
          { etiqueta: 'Ventas', valor: '$248,930.50', nota: '64 cuentas' },
          { etiqueta: 'Propinas', valor: '$1,912.00', tono: 'success' },
          { etiqueta: 'Por cobrar', valor: '$2,104.00', tono: 'warning', detalle: 'Cuentas abiertas de hoy' },
          { etiqueta: 'Cancelado', valor: '$320.00', tono: 'destructive' },
        ]}
      />
      <Pestanas defaultValue="cuentas">
        <ListaPestanas aria-label="Ventas de hoy">
          <Pestana value="cuentas">
            <ReceiptText aria-hidden />
            Cuentas
          </Pestana>
          <Pestana value="entregas">
            <Truck aria-hidden />
            Entregas
          </Pestana>
          <Pestana value="cocina">Cocina</Pestana>
          <Pestana value="existencias">Existencias</Pestana>
          <Pestana value="cerrada" disabled>
            Cierre
          </Pestana>
        </ListaPestanas>
        <PanelPestana value="cuentas">
          <Tabla>
            <thead>
              <tr>
                <CeldaTitulo>Cuenta</CeldaTitulo>
                <CeldaTitulo>Atiende</CeldaTitulo>
                <CeldaTitulo>Estado</CeldaTitulo>
                <CeldaTitulo className="text-right">Total</CeldaTitulo>
              </tr>
            </thead>
            <tbody>
              {CUENTAS.map(({ mesa, mesero, tono, estado, total }) => (
                <Fila key={mesa}>
                  <Celda className="font-medium whitespace-nowrap">{mesa}</Celda>
                  <Celda className="whitespace-nowrap">{mesero}</Celda>
                  <Celda>
                    <Insignia tono={tono}>{estado}</Insignia>
                  </Celda>
                  <Celda className="text-right font-medium">{total}</Celda>
                </Fila>
              ))}
            </tbody>
          </Tabla>
        </PanelPestana>
        <PanelPestana value="entregas">
          <Seccion
            titulo="Gastos del mes"
            descripcion="Total: $1,240.00"
            accion={<Button>Nuevo Gasto</Button>}
          >
            <p className="text-sm">Lo que la tarjeta enseña.</p>
          </Seccion>
          <Tarjeta className="p-0">
            <EstadoVacio
              icono={Truck}
              titulo="No hay entregas en camino"
              texto="Las nuevas llegan aquí solas."
            >
              <Button variant="outline">Ver las de ayer</Button>
            </EstadoVacio>
          </Tarjeta>
        </PanelPestana>
        <PanelPestana value="cocina" className="grid gap-2">
          <EstadoFallido titulo="No se pudieron leer las comandas" onReintentar={() => {}} />
          <EsqueletoLista filas={3} />
        </PanelPestana>
        <PanelPestana value="existencias" className="h-72 overflow-y-auto">
          <ListaVirtual
            etiqueta="Existencias"
            elementos={Array.from({ length: 2000 }, (_, i) => `Ingrediente ${i + 1}`)}
            clave={(nombre) => nombre}
            altoFila={3.5}
          >
            {(nombre) => (
              <span className="flex h-full items-center justify-between border-b">
                {nombre}
                <Button variant="ghost" size="sm">
                  Contar
                </Button>
              </span>
            )}
          </ListaVirtual>
        </PanelPestana>
      </Pestanas>
      <div className="grid gap-4 md:grid-cols-2">
        <Tarjeta className="flex flex-wrap items-center gap-3">
          <Avatar nombre="Daniela Fuentes" />
          <div className="mr-auto">
            <p className="truncate font-medium">Daniela Fuentes</p>
            <p className="truncate text-sm text-muted-foreground">Mesera desde 2024</p>
          </div>
          <Insignia tono="marca">
            <Soup aria-hidden />
            En turno
          </Insignia>
          <Insignia>Roma Norte</Insignia>
          <ChipEstado tono="info">Cocina lista</ChipEstado>
        </Tarjeta>
        <Tarjeta aria-busy="true" aria-label="Cargando" className="flex items-center gap-3">
          <Esqueleto className="size-9 rounded-full" />
          <div className="grid flex-1 gap-2">
            <Esqueleto className="h-4 w-1/2" />
            <Esqueleto className="h-3 w-1/3" />
          </div>
        </Tarjeta>
      </div>
    </Apartado>
  )
}
