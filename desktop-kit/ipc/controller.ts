import 'reflect-metadata';
import { Injectable } from '@nestjs/common';

/** An error whose code reaches the interface. Most others arrive as "INTERNAL_ERROR". */
export class IpcException extends Error {
  override readonly name = 'IpcException';

  constructor(
    readonly code: string,
    message: string,
  ) {
    super(message);
  }
}

export interface ControllerRoute {
  kind: 'request' | 'stream';
  /** The part of the route after the controller's prefix. */
  name: string;
  method: string;
}

const PREFIX_KEY = 'qelt:prefix';
const ROUTES_KEY = 'qelt:routes';

/** Serves the marked methods of a class under `prefix.name`. */
export function Controller(prefix: string): ClassDecorator {
  return (target) => {
    Injectable()(target);
    Reflect.defineMetadata(PREFIX_KEY, prefix, target);
  };
}

export const IpcHandle = (name: string): MethodDecorator => route('request', name);
export const IpcStream = (name: string): MethodDecorator => route('stream', name);

export function controllerPrefix(type: object): string | undefined {
  return Reflect.getMetadata(PREFIX_KEY, type);
}

export function controllerRoutes(type: object): ControllerRoute[] {
  return Reflect.getMetadata(ROUTES_KEY, type) ?? [];
}

function route(kind: ControllerRoute['kind'], name: string): MethodDecorator {
  return (prototype, method) => {
    const type = prototype.constructor;
    Reflect.defineMetadata(ROUTES_KEY, [...controllerRoutes(type), { kind, name, method }], type);
  };
}
