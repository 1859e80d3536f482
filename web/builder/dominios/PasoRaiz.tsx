/*
 * Draws step 4, which makes the domain without `www` lead to the site as well. PasoRaiz sets the
 * frame and the title, and Contenido picks one of four texts from the state of the step and what
 * the last look at the records found. The order of its tests matters: the first two settle the
 * states other than 'actual', so the record is looked at only while this step is the current one.
 */
import { AvisoDns } from '@/builder/dominios/AvisoDns.tsx'
import type { DominioSitio } from '@/builder/dominios/DominioSitio.ts'
import type { EstadoPaso } from '@/builder/dominios/estadoDominio.ts'
import { LineaRevision } from '@/builder/dominios/LineaRevision.tsx'
import { PasoDominio } from '@/builder/dominios/PasoDominio.tsx'
import { TablaRegistrosDns } from '@/builder/dominios/TablaRegistrosDns.tsx'

interface PasoRaizProps {
  readonly host: string
  /**
   * `guia` is optional on a domain, so whoever renders this step must have checked that it is
   * there.
   */
  readonly raiz: NonNullable<DominioSitio['guia']>['raiz']
  readonly proveedor: string | undefined
  readonly estado: EstadoPaso
}

/** Brings whoever leaves out the `www` to the site too. */
export function PasoRaiz({ host, raiz, proveedor, estado }: PasoRaizProps) {
  return (
    <PasoDominio numero={4} titulo={`Que ${raiz.host} (sin www) también llegue`} estado={estado}>
      <Contenido host={host} raiz={raiz} proveedor={proveedor} estado={estado} />
    </PasoDominio>
  )
}

function Contenido({ host, raiz, proveedor, estado }: PasoRaizProps) {
  if (estado === 'listo') {
    return (
      <p className="text-muted-foreground">Quien escriba {raiz.host} llega a tu sitio, también con https.</p>
    )
  }
  // Both 'esperando' and 'pendiente' end here, with no record to write yet.
  if (estado !== 'actual') {
    return (
      <p className="text-muted-foreground">
        Cuando tu sitio esté activo te decimos cómo hacer que {raiz.host} también llegue.
      </p>
    )
  }
  // The record is right and the rest needs only time. A false `http` is turned into undefined
  // because LineaRevision shows a bullet for false and a spinner for undefined.
  if (raiz.dns?.ok) {
    return (
      <ul className="grid gap-1.5">
        <LineaRevision ok>{`El registro «@» de ${raiz.host} está bien`}</LineaRevision>
        <LineaRevision ok={raiz.http || undefined}>
          {raiz.http ? `${raiz.host} ya lleva a tu sitio` : `Esperando a que ${raiz.host} responda`}
        </LineaRevision>
        <LineaRevision>Emitiendo el certificado de seguridad de la raíz (unos minutos)…</LineaRevision>
      </ul>
    )
  }
  // What is left is the current step with its record wrong or not looked at yet. The steps, the
  // table and the notice each appear only when the guide brings them, and without a provider the
  // text speaks of "tu proveedor".
  return (
    <>
      <p>
        Agrega (o edita) este registro en {proveedor ?? 'tu proveedor'} para que {raiz.host} también lleve a
        tu sitio:
      </p>
      {raiz.pasos && raiz.pasos.length > 0 && (
        <ol className="list-decimal space-y-1 pl-5">
          {raiz.pasos.map((paso) => (
            <li key={paso}>{paso}</li>
          ))}
        </ol>
      )}
      {raiz.registro && <TablaRegistrosDns registros={[raiz.registro]} tituloValor="Valor / Apunta a" />}
      <AvisoDns mensaje={raiz.dns?.mensaje} />
      <p className="text-muted-foreground">
        No necesitas configurar ninguna redirección: Tavrix manda {raiz.host} a {host} y emite su certificado
        solo.
      </p>
    </>
  )
}
