const A_DOMICILIO = /domicilio|lo llevamos|en tu puerta|recib\w* en (?:tu )?casa/i
const PARA_RECOGER = /\brec[oó]g|pasa (?:por|cuando)/i
const EN_LINEA = /en l[ií]nea|desde (?:aquí|este sitio)|\bp[ií]de(?:lo|la)?\b/i

/** In which ways all branches together take orders from the site. */
export interface ModosDelSitio {
  readonly domicilio: boolean
  readonly recoger: boolean
}

/** What a site's texts may promise that nobody keeps any more: how they say it, and what it is about. */
export function promesasRotas(antes: ModosDelSitio, ahora: ModosDelSitio) {
  const pierde = (modo: keyof ModosDelSitio) => antes[modo] && !ahora[modo]
  const [domicilio, recoger] = [pierde('domicilio'), pierde('recoger')]
  const todo = (domicilio || recoger) && !ahora.domicilio && !ahora.recoger
  const promesas = [
    ...(domicilio ? [A_DOMICILIO] : []),
    ...(recoger ? [PARA_RECOGER] : []),
    ...(todo ? [EN_LINEA] : []),
  ]
  return {
    tema: todo ? 'pedir en línea' : domicilio ? 'entregas a domicilio' : 'recoger pedidos',
    laDice: (texto: string) => promesas.some((promesa) => promesa.test(texto)),
  }
}
