import { citar } from '../../database/citar.ts'
import type { Argumento } from '../catalogo/catalogo.ts'
import type { Llamada } from '../catalogo/funciones.ts'
import { publico, type Valores } from './valores.ts'

/** What the caller hands over: a JSON object as it came, or the texts of an address. */
type Argumentos =
  | { readonly tipo: 'json'; readonly json: string; readonly nombres: readonly string[] }
  | { readonly tipo: 'textos'; readonly textos: ReadonlyMap<string, readonly string[]> }

/** The calling part of the statement: runs the function once and gives its rows. */
export function llamadaSql({ funcion, cuerpoEntero }: Llamada, dados: Argumentos, valores: Valores): string {
  const columnas = [...funcion.devuelve.tabla.columnas.keys()]
  const llamar = (argumentos: string) =>
    `${publico(funcion.nombre)}(${argumentos}) as t (${columnas.map(citar).join(', ')})`

  const [unico] = funcion.argumentos
  if (cuerpoEntero && unico && dados.tipo === 'json') {
    return `select * from ${llamar(valores.como(dados.json, unico.tipo))}`
  }
  if (dados.tipo === 'textos') {
    const argumentos = funcion.argumentos.flatMap((argumento) => {
      const textos = dados.textos.get(argumento.nombre)
      return textos ? [pasar(argumento, deTextos(argumento, textos, valores))] : []
    })
    return `select * from ${llamar(argumentos.join(', '))}`
  }
  const usados = funcion.argumentos.filter((argumento) => dados.nombres.includes(argumento.nombre))
  if (usados.length === 0) return `select * from ${llamar('')}`
  const registro = usados.map(({ nombre, tipo }) => `${citar(nombre)} ${tipo}`).join(', ')
  const argumentos = usados.map((argumento) => pasar(argumento, `a.${citar(argumento.nombre)}`))
  return `select t.* from json_to_record(${valores.como(dados.json, 'json')}) as a (${registro})
    cross join lateral ${llamar(argumentos.join(', '))}`
}

const pasar = ({ nombre, variadico }: Argumento, valor: string): string =>
  `${variadico ? 'variadic ' : ''}${citar(nombre)} => ${valor}`

function deTextos({ tipo, variadico }: Argumento, textos: readonly string[], valores: Valores): string {
  // The client library writes a list as one text, `{a,b}`; others repeat the parameter.
  const enUnTexto = textos.length === 1 && textos[0]?.startsWith('{') === true
  return variadico && !enUnTexto
    ? `array[${textos.map((texto) => valores.texto(texto)).join(', ')}]::${tipo}`
    : valores.como(textos.at(-1) ?? '', tipo)
}
