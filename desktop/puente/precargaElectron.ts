/*
 * Connects the bridge to Electron's messages: questions block the page, requests return a promise
 * and notices expect no answer.
 */
import { contextBridge, ipcRenderer } from 'electron'
import { montarPuente } from './montarPuente.ts'

montarPuente({
  preguntar: () => ipcRenderer.sendSync('pregunta'),
  pedir: (nombre, ...argumentos) => ipcRenderer.invoke('peticion', nombre, ...argumentos),
  avisar: (nombre, ...argumentos) => ipcRenderer.send('aviso', nombre, ...argumentos),
  // Electron's event object is held back; the listener gets the news alone.
  escuchar: (nombre, oyente) => ipcRenderer.on(nombre, (_evento, noticia) => oyente(noticia)),
  exponer: (objeto) => contextBridge.exposeInMainWorld('tavrixCaja', objeto),
})
