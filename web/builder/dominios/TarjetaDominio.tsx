/*
 * Renders one domain as a card with numbered steps, a status chip and the actions it allows. The
 * card keeps no state: estadoDominio and pasosDominio derive the facts from dominio on each
 * render, and the chip and the activation step read the same result, so they cannot differ about
 * them. Actions leave through correr, and ocupado comes back with the key of the one that runs.
 * The key strings built here must therefore be equal in the call and in the comparison, or a
 * button would not show that it is busy.
 */
import { RefreshCw, Star, Unlink } from 'lucide-react'
import { useId } from 'react'
import type { DominioSitio } from '@/builder/dominios/DominioSitio.ts'
import { type EstadoDominio, estadoDominio, pasosDominio } from '@/builder/dominios/estadoDominio.ts'
import { LineaRevision } from '@/builder/dominios/LineaRevision.tsx'
import { PasoDominio } from '@/builder/dominios/PasoDominio.tsx'
import { PasoRaiz } from '@/builder/dominios/PasoRaiz.tsx'
import { PasoRegistros } from '@/builder/dominios/PasoRegistros.tsx'
import type { CorrerAccion } from '@/builder/dominios/useDominios.ts'
import { Button } from '@/ui/Button.tsx'
import { ChipEstado } from '@/ui/ChipEstado.tsx'
import { confirmar } from '@/ui/confirmar.tsx'
import { Insignia } from '@/ui/Insignia.tsx'
import { Tarjeta } from '@/ui/Tarjeta.tsx'

interface TarjetaDominioProps {
  readonly dominio: DominioSitio
  /** The key of the action that runs. */
  readonly ocupado: string | null
  /**
   * When false, the button to check now is left out, and the chip and the waiting text say that
   * nobody is checking.
   */
  readonly configurado: boolean
  /** Where the site stays without the domain. */
  readonly direccion: string
  readonly correr: CorrerAccion
}

/** One domain: how far it is, what to do next, and what can be done with it. */
export function TarjetaDominio({ dominio, ocupado, configurado, direccion, correr }: TarjetaDominioProps) {
  const { host, principal, verificado, guia } = dominio
  // Without guia the DNS and site checks count as not passed, while raizLista is true, because a
  // root that does not apply has nothing left to do.
  const estado = estadoDominio(dominio)
  const pasos = pasosDominio(dominio)
  // A generated id lets several cards share a page, each labelled by its own heading.
  const titulo = useId()

  // Nothing is sent before the person agrees, and the question names the address where the site
  // will still be found.
  async function desconectar() {
    const seguro = await confirmar({
      titulo: `¿Desconectar ${host}?`,
      texto: `Tu sitio seguirá en ${direccion}.`,
      accion: 'Desconectar',
      destructiva: true,
    })
    if (seguro) await correr({ accion: 'quitar', host }, `quitar:${host}`, 'Dominio desconectado')
  }

  // The root step is drawn only where guia says that it applies; otherwise the list ends at step
  // three.
  return (
    <Tarjeta aria-labelledby={titulo} className="grid min-w-0 grid-cols-1 gap-5">
      <div className="flex flex-wrap items-center gap-2">
        <h2 id={titulo} className="mr-auto min-w-0 font-semibold break-all">
          {estado.activo ? (
            <a
              href={`https://${host}`}
              target="_blank"
              rel="noreferrer"
              className="text-enfasis underline-offset-4 hover:underline"
            >
              {host}
            </a>
          ) : (
            host
          )}
        </h2>
        {principal && verificado && (
          <Insignia>
            <Star aria-hidden />
            Principal
          </Insignia>
        )}
        <EstadoDelDominio dominio={dominio} estado={estado} configurado={configurado} />
      </div>
      <ol className="grid grid-cols-1 gap-5">
        <PasoDominio numero={1} titulo={`Dominio: ${host}`} estado="listo" />
        <PasoRegistros dominio={dominio} estado={pasos.registros} />
        <PasoDominio numero={3} titulo="Lo revisamos y activamos tu sitio" estado={pasos.sitio}>
          <Activacion dominio={dominio} estado={estado} configurado={configurado} />
        </PasoDominio>
        {guia?.raiz.aplica && (
          <PasoRaiz host={host} raiz={guia.raiz} proveedor={guia.proveedor?.nombre} estado={pasos.raiz} />
        )}
      </ol>
      <div className="flex flex-wrap gap-2 border-t pt-4">
        {configurado && (
          <Button
            variant="outline"
            ocupado={ocupado === `revisar:${host}`}
            disabled={ocupado !== null}
            onClick={() => void correr({ accion: 'revisar', host }, `revisar:${host}`)}
          >
            {ocupado !== `revisar:${host}` && <RefreshCw aria-hidden />}
            Revisar ahora
          </Button>
        )}
        {verificado && !principal && (
          <Button
            variant="outline"
            disabled={ocupado !== null}
            onClick={() =>
              void correr({ accion: 'principal', host }, `principal:${host}`, 'Ahora es tu dominio principal')
            }
          >
            <Star aria-hidden />
            Hacer principal
          </Button>
        )}
        <Button
          variant="destructive"
          ocupado={ocupado === `quitar:${host}`}
          disabled={ocupado !== null}
          onClick={() => void desconectar()}
          className="sm:ml-auto"
        >
          {ocupado !== `quitar:${host}` && <Unlink aria-hidden />}
          Desconectar
        </Button>
      </div>
    </Tarjeta>
  )
}

interface EstadoProps {
  readonly dominio: DominioSitio
  readonly estado: EstadoDominio
  readonly configurado: boolean
}

function EstadoDelDominio({ dominio, estado: { enLinea, raizLista }, configurado }: EstadoProps) {
  // enLinea already requires the state "activo", so this early return cannot hide the error below.
  // A root that applies but is not ok keeps the success tone and changes only the words.
  if (enLinea) {
    return <ChipEstado tono="exito">{raizLista ? 'Todo listo' : 'Activo · falta la raíz'}</ChipEstado>
  }
  if (dominio.estado === 'error') return <ChipEstado tono="peligro">Revisa tu DNS</ChipEstado>
  return <ChipEstado tono="alerta">{configurado ? 'Conectando' : 'Sin revisar'}</ChipEstado>
}

/**
 * Shows a checklist once the records are ready or the domain is active, and a waiting text before
 * that. With the records ready and the certificate still to come, the second line gets ok as
 * undefined, neither passed nor failed.
 */
function Activacion({ dominio, estado, configurado }: EstadoProps) {
  // activo does not imply registrosListos: if the DNS no longer matches on an active domain, the
  // checklist stays and its first line gets false.
  const { registrosListos, activo, responde } = estado
  return (
    <>
      {registrosListos || activo ? (
        <ul className="grid gap-1.5">
          <LineaRevision ok={registrosListos}>DNS correcto</LineaRevision>
          <LineaRevision ok={activo || (registrosListos ? undefined : false)}>
            {activo ? 'Certificado de seguridad emitido (https)' : 'Emitiendo el certificado de seguridad…'}
          </LineaRevision>
          <LineaRevision ok={activo && responde}>
            {responde ? `Tu sitio ya abre en https://${dominio.host}` : 'Esperando a que tu sitio responda'}
          </LineaRevision>
        </ul>
      ) : (
        <p className="text-pretty text-muted-foreground">
          {configurado
            ? 'En cuanto veamos los registros del paso 2 activamos tu dominio. Revisamos solos cada pocos segundos.'
            : 'Nadie está revisando los registros del paso 2: tu dominio espera hasta que se encienda la revisión.'}
        </p>
      )}
      {dominio.estado === 'error' && dominio.error && (
        <p className="rounded-lg bg-destructive/12 px-4 py-3 text-pretty text-destructive">{dominio.error}</p>
      )}
    </>
  )
}
