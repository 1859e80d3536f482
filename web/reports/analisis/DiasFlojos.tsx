import { Cloud, CloudRain, Sun } from 'lucide-react'
import { useLectura } from '@/core/backend/useLectura.ts'
import { type DiaDeVenta, diasFlojos } from '@/reports/analisis/DiaDeVenta.ts'
import { lejosDeQuincena } from '@/reports/analisis/distanciaQuincena.ts'
import { FilaDeDia } from '@/reports/analisis/FilaDeDia.tsx'
import { type Clima, leerClima } from '@/reports/clima/leerClima.ts'
import { seConoceElCalendario } from '@/reports/patrones/clasificarDia.ts'
import { Insignia } from '@/ui/Insignia.tsx'
import { Seccion } from '@/ui/Seccion.tsx'

/** Less than a millimetre keeps nobody at home. */
const LLUEVE_MM = 1

interface DiasFlojosProps {
  readonly dias: readonly DiaDeVenta[]
  /** `YYYY-MM-DD`, both included. */
  readonly desde: string
  readonly hasta: string
}

/** The days with the least sales, and what may have been the reason. */
export function DiasFlojos({ dias, desde, hasta }: DiasFlojosProps) {
  const flojos = diasFlojos(dias)
  const { datos: clima } = useLectura({
    clave: ['clima-historico', desde, hasta],
    leer: () => leerClima('/v1/archive', { start_date: desde, end_date: hasta }),
    activa: flojos.length > 0,
  })
  if (flojos.length === 0) {
    return (
      <Seccion titulo="Análisis de Días Flojos">
        <p className="text-sm text-muted-foreground">No hay datos</p>
      </Seccion>
    )
  }
  const mayor = Math.max(...flojos.map(({ total }) => total))
  const conLluvia = flojos.filter(({ date }) => (clima?.get(date)?.lluvia ?? 0) > LLUEVE_MM).length
  const lejos = flojos.filter(({ date }) => lejosDeQuincena(date)).length
  return (
    <div className="lg:col-span-2">
      <Seccion
        titulo="Análisis de Días con Ventas Bajas"
        descripcion={`Días con menor venta del periodo, correlacionados con ${seConoceElCalendario() ? 'cercanía a nómina (quincenas 1 y 15) y ' : ''}clima en la zona de la sucursal.`}
      >
        {!clima && <p className="text-sm text-muted-foreground">Cargando datos del clima…</p>}
        <ul className="grid gap-x-8 lg:grid-cols-2">
          {flojos.map((dia) => (
            <FilaDeDia
              key={dia.date}
              dia={dia}
              mayor={mayor}
              marcas={
                <>
                  {seConoceElCalendario() && lejosDeQuincena(dia.date) && (
                    <Insignia tono="alerta">Lejos de nómina</Insignia>
                  )}
                  <ClimaDelDia clima={clima?.get(dia.date)} />
                </>
              }
            />
          ))}
        </ul>
        {clima && clima.size > 0 && (
          <div className="rounded-lg bg-muted p-4 text-sm">
            <h3 className="font-semibold">Resumen</h3>
            <p>
              🌧️ {conLluvia} de {flojos.length} días flojos tuvieron lluvia significativa (&gt;1mm)
            </p>
            {seConoceElCalendario() && (
              <p>
                💰 {lejos} de {flojos.length} días flojos estaban lejos de nómina (&gt;5 días de quincena)
              </p>
            )}
          </div>
        )}
      </Seccion>
    </div>
  )
}

function ClimaDelDia({ clima }: { readonly clima: Clima | undefined }) {
  if (!clima) return null
  const lluvia = clima.lluvia ?? 0
  return (
    <>
      {lluvia > LLUEVE_MM ? (
        <Insignia tono="info">
          <CloudRain aria-hidden />
          {lluvia.toFixed(1)}mm
        </Insignia>
      ) : lluvia > 0 ? (
        <Cloud aria-label="Nublado" className="size-4 text-muted-foreground" />
      ) : (
        <Sun aria-label="Sin lluvia" className="size-4 text-warning" />
      )}
      <span className="text-muted-foreground">{(clima.maxima ?? 0).toFixed(0)}°C</span>
    </>
  )
}
