import { leerOfertaDelSitio } from '@/admin/canales/leerOfertaDelSitio.ts'
import { type ModosDelSitio, promesasRotas } from '@/admin/canales/promesasDelSitio.ts'
import { type Cambio, diceLoDeAntes, esElMismo } from '@/admin/marca/loDeAntes.ts'
import { clienteBackend } from '@/core/backend/clienteBackend.ts'
import { limiteDeEspera } from '@/core/conexion/limiteDeEspera.ts'
import { empresaActual, idEmpresaActual } from '@/core/empresa/empresaActual.ts'
import { useIrA } from '@/core/marco/useIrA.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { textoOpcional } from '@/core/texto/textoOpcional.ts'
import { unirConY } from '@/core/texto/unirConY.ts'
import { type OtrosTextos, type TextoDelSitio, textosQueDicen } from '@/site/documento/textosQueDicen.ts'
import { confirmar } from '@/ui/confirmar.tsx'

const LARGO = 90

/**
 * What the site goes on saying after something has changed that its texts tell of. People wrote them, or accepted them as
 * they are, so nobody else changes them: `mostrar` names them and leads to where they stand.
 */
export function useTextosQueQuedan() {
  const { content } = useContenidoEmpresa()
  const { role } = useAuth()
  const irA = useIrA()
  const cambiaElSitio = role === 'admin' || role === 'co_admin'

  /** True when the person has gone to one of them. */
  async function mostrar(textos: readonly TextoDelSitio[], titulo: string): Promise<boolean> {
    let fue = false
    if (textos.length === 0) return fue
    await confirmar({
      titulo,
      texto: 'Tus clientes lo siguen leyendo hasta que lo cambies.',
      lista: textos.map(({ texto, ruta }) => ({
        texto: `«${texto.length > LARGO ? `${texto.slice(0, LARGO).trimEnd()}…` : texto}»`,
        accion: {
          texto: 'Cambiar este texto',
          alPulsar: () => {
            fue = true
            void irA(ruta)
          },
        },
      })),
      regreso: 'Después',
    })
    return fue
  }

  const buscar = (dicen: (texto: string) => boolean) => (cambiaElSitio ? textosQueDicen(content, dicen) : [])

  return {
    buscar,
    mostrar,
    /** What the site goes on promising once a branch takes no more orders in these ways, and no other one does. */
    async mostrarPromesasSin(slug: string, modos: readonly (keyof ModosDelSitio)[]): Promise<void> {
      const ofrece = await leerOfertaDelSitio()
      if (!ofrece) return
      const queda = (modo: keyof ModosDelSitio) =>
        ofrece[modo].some((otra) => otra !== slug || !modos.includes(modo))
      const { tema, laDice } = promesasRotas(
        // Whether this one took any, its texts tell.
        {
          domicilio: modos.includes('domicilio') || queda('domicilio'),
          recoger: modos.includes('recoger') || queda('recoger'),
        },
        { domicilio: queda('domicilio'), recoger: queda('recoger') },
      )
      await mostrar(buscar(laDice), `Tu sitio todavía habla de ${tema}`)
    },
    /**
     * The same for names, addresses and numbers, which also stand in the branches' pages, in the privacy notice and on the
     * ticket: guests would go on calling a number that somebody else has by now.
     */
    async mostrarLoDeAntes(cambios: readonly Cambio[]): Promise<boolean> {
      const viejos = cambios.filter(([antes, ahora]) => antes?.trim() && !esElMismo(antes, ahora))
      if (!cambiaElSitio || viejos.length === 0) return false
      const paginas = await leerPaginasDeSucursales()
      const { tagline, loyalty_name, ticket_footer, ticket } = empresaActual()?.branding ?? {}
      const otros = [
        { datos: content.privacy, ruta: '/pos/sitio-web?tab=textos' },
        { datos: [tagline, loyalty_name, ticket_footer], ruta: '/pos/configuracion?tab=marca' },
        { datos: ticket, ruta: '/pos/configuracion?tab=ticket' },
        ...paginas,
      ]
      const dicenLoDe = (estos: readonly Cambio[]) =>
        textosQueDicen(content, (texto) => estos.some((uno) => diceLoDeAntes(texto, uno)), otros)
      const dichos = viejos.filter((cambio) => dicenLoDe([cambio]).length > 0)
      const nombrados = unirConY([...new Set(dichos.map(([antes]) => `«${antes?.trim()}»`))])
      return mostrar(dicenLoDe(dichos), `Todavía se lee ${nombrados}`)
    },
    /** The hours in a branch's page are written by hand, and stay when those for orders change. */
    async mostrarHorario(sucursal: string): Promise<void> {
      const [pagina] = cambiaElSitio ? await leerPaginasDeSucursales(sucursal) : []
      const horario = textoOpcional(Object(pagina?.datos).horario)
      if (!pagina || !horario) return
      await mostrar([{ texto: horario, ruta: pagina.ruta }], 'Tu sitio todavía dice este horario')
    },
  }
}

/** None when they cannot be read: what was changed is stored by then. */
async function leerPaginasDeSucursales(una?: string): Promise<readonly OtrosTextos[]> {
  const paginas = clienteBackend
    .from('branches')
    .select('pagina')
    .eq('company_id', idEmpresaActual() ?? '')
    .eq('is_active', true)
    .not('pagina', 'is', null)
    .abortSignal(limiteDeEspera())
  const { data } = await (una ? paginas.eq('id', una) : paginas)
  return (data ?? []).map(({ pagina }) => ({ datos: pagina, ruta: '/pos/sucursales' }))
}
