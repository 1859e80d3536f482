import { CircleAlert, CircleCheck, StickyNote, Wallet } from 'lucide-react'
import { useState } from 'react'
import { AvisoDeLectura } from '@/core/backend/AvisoDeLectura.tsx'
import { formatearMoneda } from '@/core/dinero/formatearMoneda.ts'
import { useBranch } from '@/core/sucursal/useBranch.ts'
import { cuantos } from '@/core/texto/cuantos.ts'
import { DiferenciasPorRevisar } from '@/inventory/diferencias/DiferenciasPorRevisar.tsx'
import { DetalleDeSesion } from '@/reports/caja/DetalleDeSesion.tsx'
import { horaDeCaja, importeOGuion } from '@/reports/caja/escribirCaja.ts'
import { leerSesiones, type SesionDeCaja, sumarSesiones } from '@/reports/caja/SesionDeCaja.ts'
import { Cifras, type TonoDeCifra, tonosDeCifra } from '@/reports/cifras/Cifras.tsx'
import { PeriodoDeReporte } from '@/reports/cifras/PeriodoDeReporte.tsx'
import { useDeLaSucursal } from '@/reports/cifras/useDeLaSucursal.ts'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'
import { Celda, CeldaTitulo, Fila, Tabla } from '@/ui/Tabla.tsx'

/** On a phone these stand in the session's detail, so that its difference is seen at once. */
const SI_CABE = '@max-4xl:hidden'

/** The cash sessions of a branch: who had the drawer, and what was in it. */
export default function HistorialCaja() {
  const { currentBranchId } = useBranch()
  const [abierta, setAbierta] = useState<string | null>(null)
  const { datos, falla, rango, setRango, cargar } = useDeLaSucursal({
    clave: 'reporte-caja',
    leer: (branchId, { desde, hasta }) => leerSesiones(branchId, desde, hasta),
  })
  const total = datos && sumarSesiones(datos)
  const vista = datos?.find(({ id }) => id === abierta)
  return (
    <>
      <DiferenciasPorRevisar branchId={currentBranchId} />
      <Seccion titulo="Historial de Caja" accion={<PeriodoDeReporte rango={rango} onRango={setRango} />}>
        <AvisoDeLectura falla={falla} />
        <Cifras
          cifras={[
            { etiqueta: 'Sesiones', valor: total?.sesiones },
            { etiqueta: 'Ventas Efectivo', valor: total && formatearMoneda(total.efectivo) },
            { etiqueta: 'Ventas Tarjeta Local', valor: total && formatearMoneda(total.tarjeta) },
            {
              etiqueta: 'Diferencias',
              valor: total && formatearMoneda(total.diferencias),
              tono: total && tonoDe(total.diferencias),
              nota:
                total &&
                total.conDiferencia > 0 &&
                `${cuantos(total.conDiferencia, 'sesión', 'sesiones')} con diferencia`,
            },
          ]}
        />
        {total && total.eliminadas > 0 && (
          <p className="text-sm text-muted-foreground">
            Estas cifras cuentan ventas por {formatearMoneda(total.totalEliminado)} que se eliminaron después
            de su corte.
          </p>
        )}
        {!datos ? (
          <Cargando>Cargando...</Cargando>
        ) : datos.length === 0 ? (
          <EstadoVacio icono={Wallet} titulo="No hay sesiones de caja en el período seleccionado" />
        ) : (
          <Tabla>
            <thead>
              <tr>
                <CeldaTitulo>Cajero</CeldaTitulo>
                <CeldaTitulo>Apertura</CeldaTitulo>
                <CeldaTitulo className={SI_CABE}>Cierre</CeldaTitulo>
                <CeldaTitulo className="@max-md:hidden">Estado</CeldaTitulo>
                {['Fondo', 'Esperado', 'Contado'].map((titulo) => (
                  <CeldaTitulo key={titulo} className={`text-right ${SI_CABE}`}>
                    {titulo}
                  </CeldaTitulo>
                ))}
                <CeldaTitulo className="text-right">Diferencia</CeldaTitulo>
                <CeldaTitulo className="w-0">
                  <span className="sr-only">Nota</span>
                </CeldaTitulo>
              </tr>
            </thead>
            <tbody>
              {datos.map((sesion) => (
                <FilaSesion key={sesion.id} sesion={sesion} onVer={() => setAbierta(sesion.id)} />
              ))}
            </tbody>
          </Tabla>
        )}
      </Seccion>
      {vista && <DetalleDeSesion sesion={vista} onCerrar={() => setAbierta(null)} onCerrada={cargar} />}
    </>
  )
}

function tonoDe(diferencia: number): TonoDeCifra {
  if (diferencia === 0) return 'exito'
  return diferencia > 0 ? 'info' : 'peligro'
}

interface FilaSesionProps {
  readonly sesion: SesionDeCaja
  readonly onVer: () => void
}

function FilaSesion({ sesion, onVer }: FilaSesionProps) {
  const { discrepancy, status } = sesion
  const Marca = discrepancy === 0 ? CircleCheck : CircleAlert
  const estado = (
    <Insignia tono={status === 'closed' ? 'exito' : 'alerta'}>
      {status === 'closed' ? 'Cerrada' : 'Abierta'}
    </Insignia>
  )
  return (
    // The whole row is a larger target for the button in it, which the keyboard reaches.
    <Fila onClick={onVer} className="cursor-pointer whitespace-nowrap">
      <Celda className="py-0.5">
        <Button
          variant="link"
          className="h-auto min-h-11 px-0 text-left whitespace-normal text-foreground"
          onClick={(evento) => {
            evento.stopPropagation()
            onVer()
          }}
        >
          {sesion.nombre}
        </Button>
        <span className="mb-2 block @md:hidden">{estado}</span>
      </Celda>
      <Celda>{horaDeCaja(sesion.opened_at)}</Celda>
      <Celda className={SI_CABE}>{horaDeCaja(sesion.closed_at)}</Celda>
      <Celda className="@max-md:hidden">{estado}</Celda>
      {[sesion.opening_balance, sesion.expected_cash, sesion.actual_cash].map((monto, lugar) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the three columns stay in their places
        <Celda key={lugar} className={`text-right ${SI_CABE}`}>
          {importeOGuion(monto)}
        </Celda>
      ))}
      <Celda className="text-right font-medium">
        {discrepancy === null ? (
          '-'
        ) : (
          <span className={tonosDeCifra[tonoDe(discrepancy)]}>
            <Marca aria-hidden className="mr-1.5 inline size-4" />
            {formatearMoneda(discrepancy)}
          </span>
        )}
      </Celda>
      <Celda className="pl-0">
        {sesion.notes && <StickyNote aria-label="Tiene nota" className="size-4 text-muted-foreground" />}
      </Celda>
    </Fila>
  )
}
